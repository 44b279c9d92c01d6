import assert from "node:assert/strict";
import { test } from "node:test";
import { sourceLink } from "./detail_view.ts";

const source_urls = { QEB: "https://codes.example/1", Odd: "file:///etc/passwd" };

const rows: [url: string, source: string, link: string | undefined][] = [
  ["http://a.example/x y", "", "http://a.example/x%20y"],
  ["https://a.example/", "QEB", "https://codes.example/1"],
  ["https://a.example/", "Odd", undefined],
  ["https://a.example/", "Elsewhere", "https://a.example/"],
  ["https://user:pass@a.example/", "", undefined],
  ["javascript:alert(1)", "", undefined],
  ["not an address", "", undefined],
  ["", "", undefined],
];

for (const [url, source, link] of rows) {
  test(`"${url}", chosen source "${source}": ${link ?? "no link"}`, () => {
    assert.equal(sourceLink({ url, source_urls }, source), link);
  });
}
