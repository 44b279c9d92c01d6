import assert from "node:assert/strict";
import { mock, test } from "node:test";
import { bridgeState } from "../../../page/game/bridge_state.ts";
import { followPools, poolProgress } from "./pool_progress.ts";

Object.assign(globalThis, { window: globalThis, document: { hidden: false } });
mock.timers.enable({ apis: ["setTimeout"] });

test("a game that was silent tells the end of the last job, and not as that of one which it never heard of", () => {
  const status = (done: number) => {
    bridgeState.statusAskedAt = performance.now();
    const message = `${done} of 9 item pools spawned.`;
    const itempool_bulk = { active: done < 9, steps_total: 9, steps_done: done, message };
    poolProgress.show({ ok: true, itempool_bulk });
  };
  let told = "";
  const follow = () =>
    followPools({
      tell({ text }) {
        told = text;
      },
    });
  status(0);
  follow()({ ok: true, data: { ok: true } });
  status(3);
  poolProgress.clear?.();
  status(9);
  assert.equal(told, "9 of 9 item pools spawned.");

  const hear = follow();
  poolProgress.clear?.();
  hear({ ok: false, status: 0, unanswered: true, data: {} });
  status(9);
  assert.match(told, /^The game was closed before all item pools were spawned/);
});
