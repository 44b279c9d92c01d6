/** What figures are taken of: the real application with its game, each in a process of its own, as they are in life. */

import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { startBrowser } from "../../app/desktop/browser.ts";
import { servePrivateOrigins } from "../../app/desktop/private_origins.ts";
import { findBrowser } from "../../app/desktop/system/find_browser.ts";
import { exchangeJson } from "../../app/host/bridge/json_exchange.ts";
import { connectPage } from "../../test/connect_page.ts";
import { pastWelcome, says } from "../../test/page_steps.ts";
import { installTools } from "./in_page.ts";

/** What a full backpack holds, with the bank. */
const CARRIED = 145;

// Build machines may name certificates that Node.js then reads at every start; players' machines don't.
delete process.env.NODE_EXTRA_CA_CERTS;

/** They would outlive a figure that can't be taken. */
const started = new Set<ChildProcess>();
const homes: string[] = [];

/** For a user who has nothing yet. */
export async function newHome(): Promise<string> {
  const home = await mkdtemp(join(tmpdir(), "zorv-bench-"));
  homes.push(home);
  return home;
}

export const profileIn = (home: string): string => join(home, "plovrin-tools");

export async function end(child: ChildProcess): Promise<void> {
  started.delete(child);
  if (child.exitCode !== null || child.signalCode !== null) return;
  child.kill();
  await once(child, "exit");
}

export async function endAll(): Promise<void> {
  await Promise.all([...started].map(end));
  for (const home of homes.splice(0)) await rm(home, { recursive: true, force: true, maxRetries: 10 });
}

/** What any of them has said of its troubles. */
let lastWords = "";
const LAST_WORDS = 1000;

function start(program: string, args: string[], env = process.env): ChildProcess {
  const child = spawn(program, args, { stdio: ["ignore", "pipe", "pipe"], env });
  child.stderr?.on("data", (part) => {
    lastWords = `${lastWords}${part}`.slice(-LAST_WORDS);
  });
  started.add(child);
  return child;
}

/** Until this text comes from the process. */
async function said(child: ChildProcess, stream: "stdout" | "stderr", text: string): Promise<string> {
  let heard = "";
  const ended = once(child, "exit").then(() =>
    Promise.reject(new Error(`The process ended early: ${lastWords}`)),
  );
  ended.catch(() => {});
  while (!heard.includes(text)) {
    const [part] = await Promise.race([once(child[stream] as NodeJS.ReadableStream, "data"), ended]);
    heard += part;
  }
  // Whoever is heard no more would stand still once the pipe is full.
  for (const unheard of [child.stdout, child.stderr]) unheard?.resume();
  return heard;
}

/** From source, or what players download. */
export async function startHost(home: string, extra: NodeJS.ProcessEnv = {}, packaged?: string) {
  const places = { XDG_CONFIG_HOME: home, APPDATA: home, LOCALAPPDATA: home };
  const env: NodeJS.ProcessEnv = { ...process.env, ...places, ...extra };
  // Some items have published pictures there. The reserved names lead nowhere, which takes seconds to find out on some networks.
  for (const site of ["CODE", "ROLL"]) env[`ZORV_${site}_SITE_URL`] = "http://127.0.0.1:1";
  const from = performance.now();
  const host = packaged ? start(packaged, [], env) : start(process.execPath, ["dist/main.js"], env);
  const heard = await said(host, "stderr", "Page ready");
  const time = performance.now() - from;
  const [, parts = ""] = /Page ready after \d+ ms: (.+)\./.exec(heard) ?? [];
  return { host, time, parts };
}

/** In the page: until the browser has read and shown it. */
const SHOWN = `new Promise((shown) => {
  const look = () => requestAnimationFrame(() => setTimeout(shown));
  if (document.readyState === "loading") addEventListener("DOMContentLoaded", look);
  else look();
})`;

/** How long the machine's browser takes to show a window with this page, or with nothing in it. */
export async function startWindow(home: string, page = "<title>Empty</title>Empty"): Promise<number> {
  const from = performance.now();
  const url = "https://bench.zorv.localhost/";
  const browser = startBrowser(findBrowser(), {
    dataFolder: join(home, "empty"),
    windowClass: "empty",
    firstPage: url,
    bounds: { width: 1280, height: 820 },
    headless: !process.env.DISPLAY,
    devtoolsPort: undefined,
  });
  const { session } = await browser.firstPage;
  const serve = () => ({ headers: { "Content-Type": "text/html" }, body: page });
  await Promise.all([
    servePrivateOrigins(browser.devtools, { [new URL(url).origin]: serve }, Promise.resolve()),
    session.send("Page.navigate", { url }),
  ]);
  await session.send("Runtime.evaluate", { expression: SHOWN, awaitPromise: true });
  const time = performance.now() - from;
  await browser.close();
  return time;
}

export async function startIdleNode(): Promise<ChildProcess> {
  const idle = start(process.execPath, ["--eval", "console.log('up'); setInterval(() => {}, 1000)"]);
  await said(idle, "stdout", "up");
  return idle;
}

/** `command` reaches it without the application. */
async function startGame(home: string) {
  const endpointFile = join(home, "ZORV", "bridge-endpoint.json");
  const script = `import { backpackFor } from "./practice/features/items.ts";
    import { startPracticeGame } from "./practice/game.ts";
    const game = await startPracticeGame({ endpointFile: ${JSON.stringify(endpointFile)} });
    for (const player of ["Alice", "Bob", "Cara"]) {
      game.state.backpacks.set(player, backpackFor(player, ${CARRIED}));
    }
    console.log("port " + game.port);`;
  const game = start(process.execPath, ["--import", "tsx", "--input-type=module", "--eval", script]);
  const [port] = (await said(game, "stdout", "\n")).match(/\d+/) ?? [];
  const url = `http://127.0.0.1:${port}/action`;
  const command = (body: object) =>
    exchangeJson({ url, method: "POST", body: JSON.stringify(body), timeoutMs: 10_000 });
  return { game, command };
}

/** A new user who is playing. `bench` in the page has what figures need there. */
export async function openApplication(home?: string) {
  const folder = home ?? (await newHome());
  const { game, command } = await startGame(folder);
  const { host } = await startHost(folder, { ZORV_DEVTOOLS_PORT: "0" });
  const page = await connectPage(profileIn(folder));
  // `tsx` names functions with it.
  const naming = "globalThis.__name = (named) => named";
  await page.evaluateOnNewDocument(naming);
  await page.evaluateOnNewDocument(installTools);
  await page.evaluate(naming);
  await page.evaluate(installTools);
  await pastWelcome(page);
  await says(page, "#liveSummary", "4 players");
  const close = () => Promise.all([host, game].map(end));
  return { page, host, command, close };
}
