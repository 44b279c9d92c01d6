import assert from "node:assert/strict";
import { test } from "node:test";
import { linkHandlers } from "./link_operations.ts";

test("only web addresses are opened, in their normal form", async () => {
  const cases: [asked: unknown, opened: string | undefined][] = [
    ["https://example.org/a?b=c&d=%20#e", "https://example.org/a?b=c&d=%20#e"],
    [' HTTP://Example.org/"x" $(y)', "http://example.org/%22x%22%20$(y)"],
    ["example.org", undefined],
    ["//example.org", undefined],
    ["file:///etc/passwd", undefined],
    ["javascript:alert(1)", undefined],
    ["steam://run/1", undefined],
    ["--help", undefined],
    ["https://", undefined],
    [undefined, undefined],
    [{ toString: 1 }, undefined],
  ];
  for (const [asked, expected] of cases) {
    const opened: string[] = [];
    const open = async (address: string) => void opened.push(address);
    const { openExternal } = linkHandlers("", { openLink: open, openFile: open });
    assert.equal(await openExternal({ sender: { id: 1 } }, asked as string), expected !== undefined);
    assert.deepEqual(opened, expected ? [expected] : []);
  }
});
