import assert from "node:assert/strict";
import { test } from "node:test";
import type { BridgeStatus } from "../shared/bridge.ts";
import { drawStatus, type StatusView } from "./game/status_views.ts";
import { newestStatus } from "./late_feature.ts";

test("views that come late begin with the newest status, and hear of those after it", () => {
  const heard: string[] = [];
  const views: StatusView[] = [
    {
      name: "late view",
      show: ({ message }) => void heard.push(String(message)),
      clear: () => void heard.push("closed"),
    },
  ];
  const late = newestStatus("late feature");
  const tell = (status: BridgeStatus | null) => drawStatus([late.view], status);
  late.showIn([]);
  for (const message of ["first", "second"]) tell({ ok: true, message });
  late.showIn(views);
  tell({ ok: true, message: "third" });
  tell(null);
  assert.deepEqual(heard, ["second", "third", "closed"]);
});
