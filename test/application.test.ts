import assert from "node:assert/strict";
import { existsSync } from "node:fs";
import { mkdir, readdir, symlink, writeFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import { before, test } from "node:test";
import type { Page } from "puppeteer-core";
import product from "../package.json" with { type: "json" };
import { startLoopbackServer } from "../practice/services/loopback_server.ts";
import { type Home, homeIn, launch, newHome, startApplication } from "./application.ts";
import { connectPage } from "./connect_page.ts";
import { installPackage } from "./install_package.ts";
import { notOnWindows } from "./not_on_windows.ts";
import { closeWelcome, openPage, pastWelcome, says } from "./page_steps.ts";
import { processesOf } from "./processes.ts";
import { temporaryFolder } from "./temporary_folder.ts";
import { until } from "./until.ts";

let home: Home;
before(async () => {
  home = await newHome();
});

const browsersOf = (home: Home) => processesOf(home, "--user-data-dir");

async function windowOf(page: Page) {
  const session = await page.createCDPSession();
  const { windowId, bounds } = await session.send("Browser.getWindowForTarget");
  return { session, windowId, bounds };
}

test("the smoke run tells what this build is, in one line, without a display", async () => {
  const { code, output } = await launch(home, { args: ["--smoke", "--install-sdkmods-and-exit"] }).ended;
  assert.equal(code, 0);
  assert.match(
    output,
    new RegExp(
      `^{"ok":true,"appVersion":"${product.version}","packaged":false,"browser":"[^"]+ [\\d.]+",` +
        `"bridge":"http://127.0.0.1:49774","updater":{"ok":true,"packaged":false,"enabled":false,"message":"[^"]+"}}\n$`,
    ),
  );
  assert.ok(!existsSync(home.profile), "a smoke run leaves the profile alone");
});

test("the window and what the page stores come back; closing leaves no process behind", async () => {
  const place = { left: 150, top: 90, width: 900, height: 640 };
  const first = await startApplication(home);
  assert.ok((await browsersOf(home)).length);
  const { session, windowId } = await windowOf(first.page);
  await first.page.evaluate(() => {
    localStorage.setItem("zorv.test", "kept");
    return zorv.setWindowOpacity(0.5);
  });
  await session.send("Browser.setWindowBounds", { windowId, bounds: place });
  // The page has seen it, the host has not saved it yet.
  await first.page.waitForFunction(({ left, width }) => screenX === left && outerWidth === width, {}, place);
  const { code } = await first.close();
  assert.equal(code, 0);
  await until("no process is left", async () => !(await processesOf(home)).length);
  const left = (await readdir(home.folder)).filter((name) => !name.startsWith("."));
  assert.deepEqual(left, ["plovrin-tools"], "nothing lies beside the profile");

  const second = await startApplication(home);
  const { bounds } = await windowOf(second.page);
  assert.deepEqual(bounds, { ...place, windowState: "normal" });
  assert.equal(await second.page.evaluate(() => localStorage.getItem("zorv.test")), "kept");
  assert.deepEqual(await second.page.evaluate(() => zorv.getWindowSettings()), { ok: true, opacity: 0.5 });

  second.host.kill("SIGKILL");
  await second.ended;
  await until("its browser has ended as well", async () => !(await browsersOf(home)).length);
});

test("where no page may keep anything, it runs all the same", async () => {
  const strict = await newHome();
  const preferences = join(strict.profile, "browser", "Default", "Preferences");
  await mkdir(dirname(preferences), { recursive: true });
  // Some machines forbid cookies by a rule, which closes all storage as well.
  const profile = { default_content_setting_values: { cookies: 2 } };
  await writeFile(preferences, JSON.stringify({ profile }));
  const { page } = await startApplication(strict);
  await assert.rejects(
    page.evaluate(() => localStorage.length),
    /Access is denied/,
  );
  await closeWelcome(page);
  await openPage(page, "Updates & Backups");
  await Promise.all([
    page.waitForNavigation(),
    page.$eval(".workspace-mode-button", (button) => (button as HTMLElement).click()),
  ]);
  // The choice holds for the window, and whoever has been greeted is not greeted again.
  await page.waitForSelector("body:not(.zorv-workspace) .tab-panel.active");
  assert.equal(await page.$("#zorvBootSplash"), null);
});

test("the page can store in a folder whose letters the user's locale lacks", {
  skip: notOnWindows.paths,
}, async () => {
  const home = homeIn(join(temporaryFolder(), "Zoë"));
  Object.assign(home.env, { LC_ALL: "C" });
  const { page, close } = await startApplication(home);
  await page.evaluate(() => localStorage.setItem("zorv.test", "kept"));
  await page.reload();
  assert.equal(await page.evaluate(() => localStorage.getItem("zorv.test")), "kept");
  await close();
});

test("a profile opens that was copied while another computer had it open", {
  skip: notOnWindows.links,
}, async () => {
  const copied = await newHome();
  const data = join(copied.profile, "browser");
  await mkdir(data, { recursive: true });
  await symlink("another-computer-1", join(data, "SingletonLock"));
  const { close } = await startApplication(copied);
  await close();
});

test("a page that crashes comes back", async () => {
  const { page, close, errors } = await startApplication(home);
  await page.evaluate(() => {
    document.title = "before the crash";
  });
  const session = await page.createCDPSession();
  session.send("Page.crash").catch(() => {});
  await page.waitForFunction(() => document.title.startsWith("Brassfern") && "zorv" in window);
  await until("the host has told of it", () => /renderer_process_gone: crashed \(exit \d+\)/.test(errors()));
  await close();
});

test("a browser that crashes is no window that the user closed", async () => {
  const { page, ended } = await startApplication(home);
  const session = await page.browser().target().createCDPSession();
  session.send("Browser.crash").catch(() => {});
  const { code, errors } = await ended;
  assert.equal(code, 1);
  assert.match(errors, /The browser ended: /);
});

test("a window that is closed while it opens is no error, nor is a browser that a crash has left behind; one that shows none is", {
  skip: notOnWindows.scripts,
}, async () => {
  const browser = join(home.folder, "browser.cjs");
  const shown = { sessionId: "1", targetInfo: { targetId: "1", type: "page" } };
  const message = JSON.stringify({ method: "Target.attachedToTarget", params: shown });
  const start = async (script: string) => {
    await writeFile(browser, `#!${process.execPath}\n${script}`, { mode: 0o755 });
    return launch(home, { env: { ZORV_BROWSER: browser } }).ended;
  };

  const show = `require("fs").writeSync(4, ${JSON.stringify(`${message}\0`)})`;
  const closed = await start(show);
  assert.deepEqual([closed.code, /could not be opened/.test(closed.errors)], [0, false]);
  // The one that was left behind has its data folder until it ends.
  const held = await start(`require("fs").mkdir(__filename + ".held", (error) => {
    if (!error) process.exit(21);
    ${show};
  })`);
  assert.deepEqual([held.code, /could not be opened/.test(held.errors)], [0, false]);
  const failed = await start("process.exit(3)");
  assert.deepEqual([failed.code, /could not be opened/.test(failed.errors)], [1, true]);
});

test("a profile that can't be written says what to do", async () => {
  const blocked = await newHome();
  await writeFile(blocked.profile, "a file in the folder's place");
  const { code, errors } = await launch(blocked).ended;
  assert.equal(code, 1);
  assert.match(errors, /Nothing can be written in .*plovrin-tools.*Make sure that .* start again\./);
});

test("a package runs once: a second launch ends, and shows the window of the first", async () => {
  const home = await newHome();
  const server = await startLoopbackServer(() => {});
  await server.stop();
  const { executable, env } = await installPackage(home.folder, { downloads: server.address });
  const first = launch(home, { executable, env });
  await first.said("Page ready");
  const page = await connectPage(home.profile);
  const { session, windowId } = await windowOf(page);
  await session.send("Browser.setWindowBounds", { windowId, bounds: { windowState: "minimized" } });
  const second = await launch(home, { executable }).ended;
  assert.deepEqual(second, { code: 0, output: "", errors: "" });
  assert.equal(first.child.exitCode, null);
  assert.equal((await windowOf(page)).bounds.windowState, "normal");

  // Without its server, it has the data that ships, and says so.
  await first.said("[ZORV Data Catalogs]");
  await pastWelcome(page);
  await openPage(page, "Item Catalog");
  await says(page, "#bl4DataCatalogStatus", "Using bundled manifest. Data catalogs: Version ");
  const { source } = await page.evaluate(() => zorv.readResourceJson("item_pools.json"));
  assert.equal(source, "bundled");
  await page.close();
  assert.equal((await first.ended).code, 0);
});
