import assert from "node:assert/strict";
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { after, test } from "node:test";
import { startLoopbackServer } from "../../../../../practice/services/loopback_server.ts";
import { temporaryFolder } from "../../../../../test/temporary_folder.ts";
import { readPublisher } from "../../../../host/services/publisher.ts";
import { bundledOak2, ensureOak2ZipCached } from "./oak2_release.ts";

const SHIPPED = "app/resources/oak2/oak2-sdk.zip";

let sent = Buffer.from("falsified");
let downloads = 0;
const server = await startLoopbackServer((_request, response) => {
  downloads++;
  response.end(sent);
});
after(server.stop);

test("only the pinned release is used, and downloaded when it is nowhere at hand", async () => {
  const cacheFolder = temporaryFolder();
  const cached = join(cacheFolder, "oak2-sdk-v0.3.zip");
  const publisher = { ...readPublisher("."), sdkArchive: server.address };
  const sources = { publisher, cacheFolder, bundledZip: join(cacheFolder, "none") };

  await assert.rejects(ensureOak2ZipCached(sources), /Downloaded oak2-sdk\.zip failed SHA-256/);
  assert.ok(!existsSync(cached));
  sent = readFileSync(SHIPPED);
  assert.deepEqual((await ensureOak2ZipCached(sources)).bytes, sent);
  assert.equal((await ensureOak2ZipCached(sources)).path, cached);
  assert.equal(downloads, 2);

  writeFileSync(cached, "damaged");
  assert.equal((await ensureOak2ZipCached({ ...sources, bundledZip: SHIPPED })).path, SHIPPED);
  await assert.rejects(bundledOak2({ ...sources, bundledZip: cached }), /Bundled SDK failed SHA-256/);
  await assert.rejects(bundledOak2(sources), /^Error: A bundled game component is missing/);
  assert.equal(downloads, 2);
});
