import assert from "node:assert/strict";
import { test } from "node:test";
import { codesTold, withCard } from "./editor_codes.ts";

const code = (end = "") => `@Ugr)ihm/!d+!t6hwK^5u${end}`;

test("of what the editor tells, each whole code counts once", () => {
  const serials = [code(), code("a"), code(), "@Ushort", `${code()} `, 7, null];
  const cases: [message: unknown, codes: string[] | undefined][] = [
    [{ zorvEditorCard: { serials } }, [code(), code("a"), "@Ushort"]],
    [
      { zorvEditorCard: { serials, more: [code("a"), code("b")] } },
      [code(), code("a"), "@Ushort", code("b")],
    ],
    [{ zorvEditorCard: { serials: [] } }, []],
    [{ zorvEditorCard: { serials: Array.from({ length: 101 }, (_, at) => code(String(at))) } }, undefined],
    [{ zorvEditorCard: { serials: code() } }, undefined],
    [{ zorvEditorCard: null }, undefined],
    [null, undefined],
  ];
  for (const [message, codes] of cases) assert.deepEqual(codesTold(message), codes);
});

test("there is a card for a hundred of them, and for none that is short", () => {
  const codes = Array.from({ length: 130 }, (_, at) => code(String(at)));
  assert.deepEqual(withCard(["@Ushort", ...codes]), codes.slice(0, 100));
});
