import assert from "node:assert/strict";
import { test } from "node:test";
import { looksLikeEditorHtml } from "./tarv_editor_page.ts";

test("another service's answer is never taken for the editor", () => {
  const cases: [body: string, type: string, isEditor: boolean][] = [
    ["\uFEFF \n<!doctype html>", "", true],
    [" <p>", "text/plain", true],
    ["Editor", "Text/HTML; charset=utf-8", true],
    ["Editor", "text/plain", false],
    ["<p>", "application/JSON", false],
    ["\uFEFF {}", "text/html", false],
    ["[]", "text/html", false],
    ["", "", false],
  ];
  for (const [body, type, isEditor] of cases) assert.equal(looksLikeEditorHtml(body, type), isEditor, body);
});
