import assert from "node:assert/strict";
import { test } from "node:test";
import { setTimeout as delay } from "node:timers/promises";
import { loadAnew } from "./closing.ts";
import { heldFile } from "./kept/held_file.ts";

test("what is changed while the change before it is being saved is kept, though the page is loaded anew", async () => {
  let inFile: readonly string[] = [];
  const file = heldFile<readonly string[]>({
    load: async () => ({ ok: true, data: inFile, warnings: [], message: "" }),
    async save(data) {
      await delay(20);
      inFile = data;
      return { ok: true, data, warnings: [] };
    },
    show() {},
  });
  await file.load();
  let kept = inFile;
  const reload = () => {
    kept = inFile;
  };
  const window = { removeEventListener() {} };
  Object.assign(globalThis, { window, sessionStorage: { setItem() {} }, location: { reload } });

  for (const name of ["Fox", "Owl"]) void file.change((names) => [...names, name]);
  await loadAnew({ title: "Switch the layout?", confirm: "Switch layout" });
  assert.deepEqual(kept, ["Fox", "Owl"]);
});
