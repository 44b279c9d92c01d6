import assert from "node:assert/strict";
import { readdirSync, readFileSync } from "node:fs";
import fs from "node:fs/promises";
import { syncBuiltinESMExports } from "node:module";
import { after, test } from "node:test";
import { startDownloadServer } from "../../../../../practice/services/download_server.ts";
import { temporaryFolder } from "../../../../../test/temporary_folder.ts";
import type { ReleaseAsset, UpdateProgress } from "../../shared/release.ts";
import { downloadVerified } from "./download_verified.ts";
import { fetchRelease } from "./release_feed.ts";

const server = await startDownloadServer(new Map());
after(server.stop);
await server.release("1.2.3");
const { installer } = await fetchRelease({
  downloads: server.address,
  downloadPage: "",
  platform: "win32",
});

test("what has arrived is what the feed has declared, and its way is told", async () => {
  const folder = temporaryFolder();
  const steps: UpdateProgress[] = [];
  const path = await downloadVerified(installer, folder, { onProgress: (step) => steps.push(step) });
  assert.equal(readFileSync(path).length, installer.size);
  assert.deepEqual(steps.at(-1), { percent: 100, transferred: installer.size, total: installer.size });
});

test("nothing is left of a download that is refused, silent, cut or not what was declared", async () => {
  const folder = temporaryFolder();
  const { name, size } = installer;
  const digest = `sha256:${"0".repeat(64)}`;
  const cases: [answer: "silent" | "falsified" | number | undefined, Partial<ReleaseAsset>, RegExp][] = [
    [500, {}, /^Update download failed \(500\)\.$/],
    ["silent", {}, /has stopped sending/],
    ["falsified", {}, /^Update exceeds the size declared in the feed\.$/],
    [undefined, { size: size + 1 }, /^Update SHA-256 or size verification failed\.$/],
    [undefined, { digest }, /^Update SHA-256 or size verification failed\.$/],
    [302, {}, /./],
  ];
  for (const [answer, lie, message] of cases) {
    if (answer) server.answers.set(name, answer);
    else server.answers.delete(name);
    const patience = answer === "silent" ? { silenceMs: 300 } : {};
    await assert.rejects(downloadVerified({ ...installer, ...lie }, folder, patience), { message });
    assert.deepEqual(readdirSync(folder), [], String(message));
  }
});

test("whoever has too little room on the disk is told so", async ({ mock }) => {
  const { open } = fs;
  mock.method(fs, "open", async (...args: Parameters<typeof open>) =>
    Object.assign(await open(...args), {
      writeFile: () => Promise.reject(Object.assign(new Error("ENOSPC: write"), { code: "ENOSPC" })),
    }),
  );
  syncBuiltinESMExports();
  const folder = temporaryFolder();
  server.answers.clear();
  await assert.rejects(downloadVerified(installer, folder), { message: /^The disk is full\./ });
  assert.deepEqual(readdirSync(folder), []);
  mock.restoreAll();
  syncBuiltinESMExports();
});
