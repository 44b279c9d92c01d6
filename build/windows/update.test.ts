import assert from "node:assert/strict";
import { readdirSync } from "node:fs";
import { cp, mkdir, readFile, rename, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { after, test } from "node:test";
import type { Page } from "puppeteer-core";
import { packageNames } from "../../app/features/updates/host/platform_release_updater/release_feed.ts";
import { startDownloadServer } from "../../practice/services/download_server.ts";
import { homeIn, launch } from "../../test/application.ts";
import { connectPage } from "../../test/connect_page.ts";
import { NEXT } from "../../test/other_version.ts";
import { temporaryFolder } from "../../test/temporary_folder.ts";
import { until } from "../../test/until.ts";

/** Made on Linux: a folder with this version, and the installer of the next. */
const made = process.env.WINDOWS_PACKAGES ?? "";

test("the real package updates itself with the real installer, and refuses a changed one", async () => {
  const server = await startDownloadServer();
  after(server.stop);
  const [installer] = packageNames(`v${NEXT}`, "win32") as [string, string];
  await server.release(NEXT, { [installer]: await readFile(join(made, installer)) });

  const home = homeIn(join(temporaryFolder(), "Zoë Müller"));
  await mkdir(home.folder);
  const place = join(home.folder, "Brassfern & Söhne");
  await cp(join(made, "this"), place, { recursive: true });
  await writeFile(join(place, "resources/services.json"), JSON.stringify({ downloads: server.address }));

  const first = launch(home, { executable: join(place, "Plovrin.exe") });
  await first.said("Page ready");
  const page = await connectPage(home.profile);
  assert.equal((await page.evaluate(() => zorv.checkUpdates(""))).updateAvailable, true);
  server.answers.set(installer, "falsified");
  assert.equal((await page.evaluate(() => zorv.downloadUpdate())).ok, false);
  server.answers.clear();
  const { ok, message } = await page.evaluate(() => zorv.downloadUpdate());
  assert.ok(ok, message);
  // Its end may come before the answer.
  const answer = page.evaluate(() => zorv.installDownloadedUpdate()).catch(() => ({ ok: true, message: "" }));
  assert.deepEqual([(await answer).ok, (await answer).message.includes("Could not")], [true, false]);
  assert.equal((await first.ended).code, 0);

  let next: Page | undefined;
  await until("the new version has started", async () => {
    next = await connectPage(home.profile).catch(() => undefined);
    return next;
  });
  assert.equal(await next?.evaluate(async () => (await zorv.getVersionInfo()).appVersion), NEXT);
  assert.deepEqual(readdirSync(place).sort(), ["Plovrin.exe", "resources"], "nothing is left of the old one");
  await next?.close();
  const moved = `${place}, free again`;
  await until("the new version has ended", () =>
    rename(place, moved).then(
      () => true,
      () => false,
    ),
  );
});
