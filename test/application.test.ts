import assert from "node:assert/strict";
import { existsSync } from "node:fs";
import { copyFile, mkdir, readdir, readFile, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { before, test } from "node:test";
import { setTimeout as delay } from "node:timers/promises";
import type { ElementHandle, Page } from "puppeteer-core";
import product from "../package.json" with { type: "json" };
import { type Home, launch, newHome, startApplication } from "./application.ts";

let home: Home;
before(async () => {
  home = await newHome();
});

/** The processes that work with this home: the host's browser and all its children. */
async function browsersOf({ folder }: Home): Promise<number> {
  let count = 0;
  for (const id of await readdir("/proc")) {
    const command = await readFile(`/proc/${id}/cmdline`, "utf8").catch(() => "");
    if (command.includes(folder)) count++;
  }
  return count;
}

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
  const { session, windowId } = await windowOf(first.page);
  await first.page.evaluate(() => {
    localStorage.setItem("zorv.test", "kept");
    return zorv.setWindowOpacity(0.5);
  });
  await session.send("Browser.setWindowBounds", { windowId, bounds: place });
  // Long enough for the page to see it, too short for the host to save it before the close.
  await delay(350);
  const { code } = await first.close();
  assert.equal(code, 0);
  assert.equal(await browsersOf(home), 0);
  const left = (await readdir(home.folder)).filter((name) => !name.startsWith("."));
  assert.deepEqual(left, ["plovrin-tools"], "nothing lies beside the profile");

  const second = await startApplication(home);
  const { bounds } = await windowOf(second.page);
  assert.deepEqual(bounds, { ...place, windowState: "normal" });
  assert.equal(await second.page.evaluate(() => localStorage.getItem("zorv.test")), "kept");
  assert.deepEqual(await second.page.evaluate(() => zorv.getWindowSettings()), { ok: true, opacity: 0.5 });

  second.host.kill("SIGKILL");
  await second.ended;
  for (let tries = 0; (await browsersOf(home)) > 0; tries++) {
    assert.ok(tries < 50, "the browser outlives a host that was killed");
    await delay(100);
  }
});

test("only the page itself can call the host", async () => {
  const { page, close } = await startApplication(home);
  const outcome = await page.evaluate(async () => {
    await zorv.setWindowOpacity(0.6);
    const frame = document.createElement("iframe");
    frame.src = "/renderer.html";
    await new Promise((loaded) => {
      frame.onload = loaded;
      document.body.append(frame);
    });
    type Framed = Window & { zorvToHost(text: string): void };
    const inside = frame.contentWindow as Framed;
    inside.zorvToHost(JSON.stringify({ call: "setWindowOpacity", id: 1, args: [0.4] }));
    // Answered after the frame's call, which would have taken effect by then.
    await zorv.focusMainWindow();
    return {
      offered: "zorv" in inside,
      own: "zorvToHost" in window,
      settings: await zorv.getWindowSettings(),
    };
  });
  assert.deepEqual(outcome, { offered: false, own: false, settings: { ok: true, opacity: 0.6 } });
  await close();
});

test("the keys that zoom, or open windows of the browser, are refused in every frame", async () => {
  const { page, close } = await startApplication(home);
  await page.evaluate(() => {
    for (const sandbox of [undefined, "allow-scripts", ""]) {
      const frame = document.createElement("iframe");
      if (sandbox !== undefined) frame.setAttribute("sandbox", sandbox);
      frame.srcdoc = "<input>";
      document.body.append(frame);
    }
  });
  while (page.frames().length < 4) await delay(20);
  const refused = (keys: KeyboardEventInit[]) =>
    keys.map((key) => !document.dispatchEvent(new KeyboardEvent("keydown", { cancelable: true, ...key })));
  const [plus, h, c, zero, del] = [187, 72, 67, 48, 46].map((keyCode) => ({ keyCode, ctrlKey: true }));
  const browsers = [plus, h, { ...del, shiftKey: true }, { keyCode: 112 }];
  const others = [c, del, { ...zero, altKey: true }, { keyCode: 72, metaKey: true }];
  const keys = [...browsers, ...others] as KeyboardEventInit[];
  for (const frame of page.frames()) {
    let outcome: boolean[] = [];
    // A sandboxed frame has a process of its own, which the host reaches a moment later.
    for (let tries = 0; tries < 50 && !outcome[0]; tries++) {
      outcome = await frame.evaluate(refused, keys);
      await delay(20);
    }
    assert.deepEqual(outcome, [...browsers.map(() => true), ...others.map(() => false)]);
  }
  await close();
});

test("the path of a picked file is known", async () => {
  const { page, close } = await startApplication(home);
  const path = join(home.folder, "Zoë's save.sav");
  await writeFile(path, "save");
  await page.evaluate(() => {
    const input = document.createElement("input");
    input.type = "file";
    document.body.append(input);
  });
  const input = (await page.$("input[type=file]")) as ElementHandle<HTMLInputElement>;
  await input.uploadFile(path);
  await page.waitForFunction(
    (path) =>
      zorv.getPathForFile(document.querySelector<HTMLInputElement>("input[type=file]")?.files?.[0]) === path,
    { timeout: 5000 },
    path,
  );
  assert.equal(await page.evaluate(() => zorv.getPathForFile("no file")), "");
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
  assert.match(errors(), /renderer_process_gone: crashed \(exit \d+\)/);
  await close();
});

test("a browser that crashes is no window that the user closed", async () => {
  const { page, ended } = await startApplication(home);
  const session = await page.browser().target().createCDPSession();
  const { processInfo } = await session.send("SystemInfo.getProcessInfo");
  process.kill(processInfo.find(({ type }) => type === "browser")?.id as number, "SIGKILL");
  const { code, errors } = await ended;
  assert.equal(code, 1);
  assert.match(errors, /The browser ended: SIGKILL/);
});

test("a window that is closed while it opens is no error; a browser that shows none is", async () => {
  const browser = join(home.folder, "browser.cjs");
  const shown = { sessionId: "1", targetInfo: { targetId: "1", type: "page" } };
  const message = JSON.stringify({ method: "Target.attachedToTarget", params: shown });
  const start = async (script: string) => {
    await writeFile(browser, `#!${process.execPath}\n${script}`, { mode: 0o755 });
    return launch(home, { env: { ZORV_BROWSER: browser } }).ended;
  };

  const closed = await start(`require("fs").writeSync(4, ${JSON.stringify(`${message}\0`)})`);
  assert.deepEqual([closed.code, /could not be opened/.test(closed.errors)], [0, false]);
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

test("a package runs once: a second launch ends, and leaves the first as it was", async () => {
  const executable = join(home.folder, "package", "brassfern");
  await mkdir(join(home.folder, "package", "resources"), { recursive: true });
  await copyFile(process.execPath, executable);
  const first = launch(home, { executable });
  await first.said("Page ready");
  const second = await launch(home, { executable }).ended;
  assert.deepEqual(second, { code: 0, output: "", errors: "" });
  assert.equal(first.child.exitCode, null);
  first.child.kill("SIGTERM");
  assert.equal((await first.ended).code, 0);
});
