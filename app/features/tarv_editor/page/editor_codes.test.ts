import assert from "node:assert/strict";
import { test } from "node:test";
import { codesTold } from "./editor_codes.ts";

const code = (end = "") => `@Ugr)ihm/!d+!t6hwK^5u${end}`;

test("of what the editor tells, each whole code counts once", () => {
  const cases: [message: unknown, codes: string[] | undefined][] = [
    [
      { zorvEditorCard: { serials: [code(), code("a"), code(), "@Ushort", `${code()} `, 7, null] } },
      [code(), code("a")],
    ],
    [{ zorvEditorCard: { serials: [] } }, []],
    [{ zorvEditorCard: { serials: Array.from({ length: 101 }, (_, at) => code(String(at))) } }, undefined],
    [{ zorvEditorCard: { serials: code() } }, undefined],
    [{ zorvEditorCard: null }, undefined],
    [null, undefined],
  ];
  for (const [message, codes] of cases) assert.deepEqual(codesTold(message), codes);
});
