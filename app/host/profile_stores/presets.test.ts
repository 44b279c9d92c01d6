import assert from "node:assert/strict";
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { test } from "node:test";
import { temporaryFolder } from "../../../test/temporary_folder.ts";
import { recordOf } from "../../shared/loose_values.ts";
import { isRecord } from "../../shared/plain_data.ts";
import type { HostCallContext } from "../operation_registry.ts";
import { presetStore } from "./presets.ts";

const page: HostCallContext = { sender: { id: 1 } };
const phone: HostCallContext = { mobile: true, sender: { id: "mobile:1" } };

interface Settings {
  preset: { speed?: number };
  isOn: boolean;
}

const store = presetStore<Settings>("any.json", "isOn", {
  empty: () => ({ preset: {}, isOn: false }),
  recognizes: isRecord,
  normalize(payload) {
    const { preset, isOn } = recordOf(payload as Partial<Settings> | undefined);
    return { data: { preset: preset ?? {}, isOn: isOn === true }, warnings: [] };
  },
  emptyWarning: "empty",
  malformedWarning: "malformed",
});

test("of a preset and its tick, a save changes what its sender means", async () => {
  const settings = (speed: number | undefined, isOn: boolean): Settings => ({
    preset: speed === undefined ? {} : { speed },
    isOn,
  });
  const cases: [what: string, told: Settings, stored: Settings, sent: Settings, outcome: Settings][] = [
    ["a tick", settings(12, false), settings(21, false), settings(12, true), settings(21, true)],
    [
      "a tick without a preset",
      settings(undefined, false),
      settings(21, false),
      settings(1, true),
      settings(21, true),
    ],
    ["a preset", settings(12, false), settings(12, true), settings(21, false), settings(21, true)],
    ["the same preset", settings(12, false), settings(21, true), settings(12, false), settings(12, true)],
    ["both", settings(12, false), settings(12, false), settings(21, true), settings(21, true)],
  ];
  for (const [at, [what, told, stored, sent, outcome]] of cases.entries()) {
    const { load, save } = store.operations(join(temporaryFolder(), String(at)));
    await save(phone, told);
    await load(page);
    await save(phone, stored);
    assert.deepEqual(await save(page, sent), { ok: true, data: outcome, warnings: [] }, what);
  }
});

test("where the file was damaged, the preset that comes with a tick is the last one", async () => {
  const profile = temporaryFolder();
  const { load, save } = store.operations(profile);
  await save(page, { preset: { speed: 12 }, isOn: false });
  writeFileSync(store.filePath(profile), "{ broken");
  const reply = await save(page, { preset: { speed: 12 }, isOn: true });
  assert.deepEqual(reply.ok && reply.data, { preset: { speed: 12 }, isOn: true });
  assert.deepEqual((await load(page)).data, { preset: { speed: 12 }, isOn: true });
});
