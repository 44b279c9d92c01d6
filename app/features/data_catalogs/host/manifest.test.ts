import assert from "node:assert/strict";
import { test } from "node:test";
import { entryOf } from "../../../../test/catalog_files.ts";
import { normalizeManifest } from "./manifest.ts";

const SERVER = "https://downloads.test/zorv-data/catalog_manifest.json";
const good = entryOf("good.json", "");

const refused: Record<string, unknown> = {
  "a program": { path: "tool.PY" },
  "a program, as Windows reads its name": { path: "tool.exe. " },
  "a way out of the cache": { path: ".." },
  "no name": { path: "" },
  "the cache's manifest": { path: "Catalog_Manifest.json" },
  "the last refresh": { path: "x/refresh_state.json" },
  "what the roll site has sent": { path: "vazarided_v1.json." },
  "no digest": { sha256: "" },
  "no address": { url: "" },
  "a file on this computer": { url: "file:///etc/passwd" },
  "another kind": { kind: "script" },
};

test("a manifest keeps the entries that may be downloaded", () => {
  for (const [what, fields] of Object.entries(refused)) {
    const { files } = normalizeManifest({ files: [good, { ...good, ...(fields as object) }] }, SERVER);
    assert.equal(files.length, 1, what);
  }
  const { files } = normalizeManifest({ files: [{ ...good, path: "a/b/some.data.json" }] }, SERVER);
  assert.deepEqual(
    files.map(({ id, path, url }) => [id, path, url]),
    [["some.data", "some.data.json", "https://downloads.test/zorv-data/good.json"]],
  );
  const own = "file:///app/docs/data/catalog_manifest.json";
  assert.equal(normalizeManifest({ files: [good] }, own).files[0]?.url, "file:///app/docs/data/good.json");
});

test("an asset never hides a file", () => {
  const manifest = normalizeManifest({
    files: [good],
    assets: [{ ...good, id: "other" }],
    packs: [entryOf("c.md", "")],
  });
  assert.equal(manifest.data_version_label, "data-v0.0.0");
  assert.deepEqual(
    [manifest.assets, manifest.downloadables].map((list) => list.map(({ id }) => id)),
    [
      ["other", "c"],
      ["good", "c"],
    ],
  );
});

test("a manifest without any use is refused", () => {
  assert.throws(() => normalizeManifest([]), /^Error: Catalog manifest is not an object\.$/);
  assert.throws(() => normalizeManifest({ files: {} }), /^Error: Catalog manifest has no files\.$/);
  assert.throws(
    () => normalizeManifest({ files: [{ ...good, path: "a.py" }] }),
    /^Error: Catalog manifest has no usable files\.$/,
  );
});
