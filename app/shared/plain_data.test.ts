import assert from "node:assert/strict";
import { test } from "node:test";
import { readPlainData, writePlainData } from "./plain_data.ts";

test("records, lists, texts and byte arrays arrive as they were sent", () => {
  const bytes = Uint8Array.from({ length: 100_000 }, (_, at) => at % 256);
  const sent = { name: "Zoë </script> \u2028", list: [1, null, true], nested: { bytes }, none: null };
  assert.deepEqual(readPlainData(writePlainData(sent)), sent);
  assert.deepEqual(readPlainData(writePlainData([Buffer.from("hé")])), [new Uint8Array(Buffer.from("hé"))]);
});

test("a name that means something to the language stays data", () => {
  const read = readPlainData('{"__proto__":{"ok":true}}') as { ok?: boolean };
  assert.equal(read.ok, undefined);
  assert.equal(writePlainData(read), '{"__proto__":{"ok":true}}');
});
