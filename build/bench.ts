/**
 * The figures that players feel, each beside a baseline taken in the same run, since machines differ.
 */

import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { mkdir, mkdtemp, readFile, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import type { Page } from "puppeteer-core";
import { startBrowser } from "../app/desktop/browser.ts";
import { findBrowser } from "../app/desktop/system/find_browser.ts";
import { KNOWN_FILES } from "../app/features/data_catalogs/host/known_files.ts";
import { catalogPlaces, MANIFEST } from "../app/features/data_catalogs/host/places.ts";
import {
  matchesDlcFilter,
  matchesItemTypeFilter,
  matchesListingSection,
  matchesManufacturerFilter,
  matchesRarityFilter,
} from "../app/features/item_catalog/shared/catalog_filters.ts";
import { sortItemsByVotes } from "../app/features/item_catalog/shared/catalog_pages.ts";
import { matchesSearchQuery, prepareSearch } from "../app/features/item_catalog/shared/catalog_search.ts";
import { serialToolsHandlers } from "../app/features/serial_tools/host/serial_tools_operations.ts";
import { exchangeJson } from "../app/host/bridge/json_exchange.ts";
import { createPythonTools } from "../app/host/python/python_tools.ts";
import { codeOfText } from "../practice/features/item_codes.ts";
import { backpackFor } from "../practice/features/items.ts";
import { codeEntry } from "../test/code_entry.ts";
import { connectPage } from "../test/connect_page.ts";
import { fullActorCatalog } from "./catalog_data/actors.ts";
import { catalogManifest } from "./catalog_data/manifest.ts";
import { makeFolder } from "./package/folder.ts";

const STARTS = 9;
const COMMANDS = 300;
/** Ten minutes at one every four seconds. */
const POLLS = 150;
const TRANSLATIONS = 20;
const COMMAND = { action: "set_target_player", payload: { target_player: "1|Bob" }, timeout: 10 };

const CODES = 1000;
const PASTED = 500;
const PICTURES = 95;
const NEW_CARDS = 10;
/** What a full backpack holds, with the bank. */
const CARRIED = 145;
/** What a player collects over years. */
const SAVED = 5000;
const FOLDERS = 100;
/** What all code lists hold together. */
const CATALOG = 10_000;
/** Between two letters. */
const TYPING_MS = 80;
const ITEM_CODE = "@Ugr$ZCm/&tH!t{KgK/Shxu>k";

const median = (values: number[]): number =>
  values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] ?? Number.NaN;
const inMegabytes = (kilobytes: number) => kilobytes / 1024;

const home = await mkdtemp(join(tmpdir(), "zorv-bench-"));
const headless = !process.env.DISPLAY;
const env: NodeJS.ProcessEnv = { ...process.env, XDG_CONFIG_HOME: home, APPDATA: home, LOCALAPPDATA: home };
// Some items have published pictures there. The reserved names lead nowhere, which takes seconds to find out on some networks.
for (const site of ["CODE", "ROLL"]) env[`ZORV_${site}_SITE_URL`] = "http://127.0.0.1:1";
// Build machines may name certificates that Node.js then reads at every start; players' machines don't.
delete env.NODE_EXTRA_CA_CERTS;

/** They would outlive a figure that can't be taken. */
const started: ChildProcess[] = [];

/** Until this text comes from the process. */
async function said(child: ChildProcess, stream: "stdout" | "stderr", text: string): Promise<string> {
  let heard = "";
  while (!heard.includes(text)) {
    const [part] = await Promise.race([
      once(child[stream] as NodeJS.ReadableStream, "data"),
      once(child, "exit").then(() => Promise.reject(new Error(`The process ended early: ${heard}`))),
    ]);
    heard += part;
  }
  return heard;
}

async function startHost(extra: Record<string, string> = {}, program = process.execPath) {
  const from = performance.now();
  const host = spawn(program, program === process.execPath ? ["dist/main.js"] : [], {
    stdio: ["ignore", "ignore", "pipe"],
    env: { ...env, ...extra },
  });
  started.push(host);
  const heard = await said(host, "stderr", "Page ready");
  const time = performance.now() - from;
  const [, parts = ""] = /Page ready after \d+ ms: (.+)\./.exec(heard) ?? [];
  return { host, time, parts };
}

async function endHost(host: ChildProcess): Promise<void> {
  host.kill("SIGTERM");
  await once(host, "exit");
}

async function startEmptyWindow(): Promise<number> {
  const from = performance.now();
  const browser = startBrowser(findBrowser(), {
    dataFolder: join(home, "empty"),
    windowClass: "empty",
    firstPage: "data:text/html,<title>Empty</title>",
    bounds: { width: 1280, height: 820 },
    headless,
    devtoolsPort: undefined,
  });
  const { session } = await browser.firstPage;
  await session.send("Runtime.evaluate", {
    expression: "new Promise(done => document.readyState === 'complete' ? done() : (onload = done))",
    awaitPromise: true,
  });
  const time = performance.now() - from;
  await browser.close();
  return time;
}

async function measureStart() {
  // Only there can it be made.
  const hasPackage = process.platform === "linux";
  const folder = join(home, "package");
  if (hasPackage) await makeFolder(folder, { platform: "linux" });
  const starts: { time: number; parts: string }[] = [];
  const packaged: number[] = [];
  const empty: number[] = [];
  // In turns, so that a busy moment of the machine falls on both; the first of each makes the profile.
  for (let round = 0; round <= STARTS; round++) {
    const { host, ...start } = await startHost();
    await endHost(host);
    const download = hasPackage ? await startHost({}, join(folder, "zorv")) : undefined;
    if (download) await endHost(download.host);
    const baseline = await startEmptyWindow();
    if (round > 0) {
      starts.push(start);
      if (download) packaged.push(download.time);
      empty.push(baseline);
    }
  }
  const usual = median(starts.map(({ time }) => time));
  const parts = starts.find(({ time }) => time === usual)?.parts ?? "";
  return { ours: usual, packaged: median(packaged), empty: median(empty), parts };
}

/** The game in a process of its own, as it is in life. */
async function startGame() {
  const script = `import { backpackFor } from "./practice/features/items.ts";
    import { startPracticeGame } from "./practice/game.ts";
    const game = await startPracticeGame({ endpointFile: ${JSON.stringify(join(home, "ZORV", "bridge-endpoint.json"))} });
    game.state.backpacks.set("Alice", backpackFor("Alice", ${CARRIED}));
    console.log("port " + game.port);`;
  const game = spawn(process.execPath, ["--import", "tsx", "--input-type=module", "--eval", script], {
    stdio: ["ignore", "pipe", "inherit"],
  });
  started.push(game);
  const [port] = (await said(game, "stdout", "\n")).match(/\d+/) ?? [];
  return port;
}

const command = (port: string | undefined, body: object) =>
  exchangeJson({
    url: `http://127.0.0.1:${port}/action`,
    method: "POST",
    body: JSON.stringify(body),
    timeoutMs: 10_000,
  });

async function measureCommand(page: Page, port: string | undefined) {
  const request = { method: "POST", path: "/action", payload: COMMAND, timeoutMs: 10_000 };
  // The page's own clock: what a click feels like, without the way from here to the page.
  const through = (await page.evaluate(
    `(async () => {
      const times = [];
      for (let turn = 0; turn < ${COMMANDS}; turn++) {
        const from = performance.now();
        const { data } = await zorv.bridgeRequest(${JSON.stringify(request)});
        if (!data.ok) throw new Error(data.message);
        times.push(performance.now() - from);
      }
      return times;
    })()`,
  )) as number[];
  const plain: number[] = [];
  for (let turn = 0; turn < COMMANDS; turn++) {
    const from = performance.now();
    await command(port, COMMAND);
    plain.push(performance.now() - from);
  }
  return { through: median(through), plain: median(plain) };
}

/** What the browser says of the page now, by the names that it has for it. */
async function metricsOf(page: Page) {
  const session = await page.createCDPSession();
  await session.send("Performance.enable");
  return {
    session,
    async read(wanted: string): Promise<number> {
      const { metrics } = await session.send("Performance.getMetrics");
      return metrics.find(({ name }) => name === wanted)?.value ?? Number.NaN;
    },
  };
}

/** How the page changes while the game's status is read as often as in ten minutes, with news each time. */
async function measureGrowth(page: Page) {
  const metrics = await metricsOf(page);
  const poll = (times: number) =>
    page.evaluate(`(async () => {
      for (let turn = 0; turn < ${times}; turn++) {
        const payload = { target_player: ["0|Alice", "1|Bob"][turn % 2] };
        const body = { action: "set_target_player", payload, timeout: 10 };
        await zorv.bridgeRequest({ method: "POST", path: "/action", payload: body });
        const seen = state.selectedTarget;
        // As if the window had just been uncovered: the next poll comes at once.
        document.dispatchEvent(new Event("visibilitychange"));
        while (state.selectedTarget === seen) await new Promise((resolve) => setTimeout(resolve, 1));
      }
    })()`);
  const read = async () => {
    await metrics.session.send("HeapProfiler.collectGarbage");
    const memory = (await metrics.read("JSHeapUsedSize")) / 1024;
    return { memory, listeners: await metrics.read("JSEventListeners") };
  };
  // The browser goes on compiling for a while, and keeps what it made.
  await poll(6 * POLLS);
  const before = await read();
  await poll(POLLS);
  return { before, after: await read() };
}

/** Translates the page again and again, and beside it writes each of its texts anew, which is the least there is to do. */
async function measureTranslation(page: Page) {
  const times = (await page.evaluate(`(async () => {
    zorvI18n.setLanguage("de");
    // From then on there is something to translate with.
    while (!Object.keys(ZorvLanguageCatalog).length) await new Promise((resolve) => setTimeout(resolve, 10));
    const timeOf = (run) => {
      const from = performance.now();
      run();
      return performance.now() - from;
    };
    const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
    const rewrite = () => {
      texts.currentNode = document.body;
      while (texts.nextNode()) texts.currentNode.data += "";
    };
    const times = { translated: [], rewritten: [] };
    for (let turn = 0; turn < ${TRANSLATIONS}; turn++) {
      times.translated.push(timeOf(() => zorvI18n.setLanguage(["de", "fr"][turn % 2])));
      times.rewritten.push(timeOf(rewrite));
    }
    return times;
  })()`)) as { translated: number[]; rewritten: number[] };
  return { translated: median(times.translated), rewritten: median(times.rewritten) };
}

/** What the page works for one status, in milliseconds; the game may have changed before each. */
async function measureStatus(page: Page, change?: (turn: number) => Promise<unknown>): Promise<number> {
  const metrics = await metricsOf(page);
  const busy = async () => 1000 * (await metrics.read("TaskDuration"));
  const times: number[] = [];
  for (let turn = 0; turn < POLLS; turn++) {
    await change?.(turn);
    const before = await busy();
    await page.evaluate(`(async () => {
      document.dispatchEvent(new Event("visibilitychange"));
      const due = state.bridgeStatusPollTimer;
      while ([due, null].includes(state.bridgeStatusPollTimer)) await new Promise((resolve) => setTimeout(resolve, 1));
    })()`);
    times.push((await busy()) - before);
  }
  await metrics.session.detach();
  return median(times);
}

/** In the page: after it, `worst` holds how long the page has answered nobody, until `port1` closes. */
const WATCH = `
  let worst = 0;
  let last = performance.now();
  const { port1, port2 } = new MessageChannel();
  port1.onmessage = () => {
    const now = performance.now();
    worst = Math.max(worst, now - last);
    last = now;
    port2.postMessage(0);
  };
  port2.postMessage(0);`;

/** How long the page answers nobody, at worst, while a list of items is pasted, checked and given to everybody. */
async function measurePastedItems(page: Page): Promise<number> {
  const codes = backpackFor("Bob", PASTED).map(({ serial }) => serial);
  await page.select("#boostSerialTo", "all");
  return (await page.evaluate(`(async () => {
    ${WATCH}
    const pasteAndClick = async (section, field, button, line, answer) => {
      document.querySelector('[data-workspace-section="' + section + '"]').click();
      await new Promise(requestAnimationFrame);
      const input = document.querySelector(field);
      input.value = ${JSON.stringify(codes.join("\n"))};
      input.dispatchEvent(new Event("input", { bubbles: true }));
      document.querySelector(button).click();
      const told = document.querySelector(line);
      while (!told.textContent.includes(answer)) await new Promise(requestAnimationFrame);
    };
    await pasteAndClick("validate", "#validatorBulkInput", "#validatorBulkBtn", "#validatorStatus", "${PASTED} items");
    await pasteAndClick("rewards", "#boostSerialText", "#boostSerialGiveBtn", "#boostSerialStatus", "accepted");
    port1.close();
    return worst;
  })()`)) as number;
}

const codesFrom = (seed: number, count: number): string[] =>
  Array.from({ length: count }, (_, place) =>
    codeOfText(`13, 0, 1, 50| 2, ${seed + place}|| {1} {2} {3} {4} {5}|`),
  );

/** In the page: `listItems` pastes these items anew, and waits until the list below says of each what it is. */
const listing = (codes: readonly string[]) => `
  document.querySelector('[data-workspace-section="validate"]').click();
  const input = document.querySelector("#validatorBulkInput");
  const list = document.querySelector('[data-field="validatorBulkInput"]');
  const listItems = async () => {
    for (const text of ["", ${JSON.stringify(codes.join("\n"))}]) {
      input.value = text;
      input.dispatchEvent(new Event("input", { bubbles: true }));
      while (list.hidden !== !text) await new Promise(requestAnimationFrame);
    }
    const from = performance.now();
    for (let told = 0; told < ${codes.length}; told = list.querySelectorAll(".item-words").length) {
      if (!list.querySelector(".code-card:not(:has(.item-words))")) {
        list.querySelector(".serial-card-grid > button")?.click();
      }
      await new Promise(requestAnimationFrame);
    }
    return performance.now() - from;
  };`;

/** A list of items is pasted, and each of them shown with its name and numbers; then the same list comes again. */
async function measureItemCards(page: Page) {
  return (await page.evaluate(`(async () => {
    ${WATCH}
    ${listing(codesFrom(0, PASTED))}
    const [first, second] = [await listItems(), await listItems()];
    port1.close();
    return { worst, first, second };
  })()`)) as { worst: number; first: number; second: number };
}

/** How long the page waits for the pictures of cards: of the first, which starts a browser, of others, and again. */
async function measureSingleCards(page: Page) {
  const codes = codesFrom(PASTED + PICTURES, NEW_CARDS + 1);
  const look = async () =>
    (await page.evaluate(`(async () => {
      const times = [];
      for (const code of ${JSON.stringify(codes)}) {
        const from = performance.now();
        const { ok, message } = await zorv.nativeItemPreview(code);
        if (!ok) throw new Error(message);
        times.push(performance.now() - from);
      }
      return times;
    })()`)) as number[];
  const [first = Number.NaN, ...others] = await look();
  return { first, others: median(others), again: median(await look()) };
}

/** Somebody scrolls through a list of items and looks at the card of each: once while the game builds them, then again. */
async function measureCardPictures(page: Page) {
  return (await page.evaluate(`(async () => {
    ${listing(codesFrom(PASTED, PICTURES))}
    const look = async () => {
      await listItems();
      const from = performance.now();
      ${WATCH}
      for (const card of list.querySelectorAll(".code-card")) {
        card.scrollIntoView({ block: "nearest" });
        while (!card.querySelector(".item-card-thumbnail")) await new Promise(requestAnimationFrame);
      }
      port1.close();
      return { worst, time: performance.now() - from };
    };
    return [await look(), await look()];
  })()`)) as [fresh: CardsSeen, kept: CardsSeen];
}

interface CardsSeen {
  time: number;
  worst: number;
}

/** What the page works before it shows a full backpack in another way. */
async function measureInventory(page: Page): Promise<number> {
  const times = (await page.evaluate(`(async () => {
    document.querySelector('[data-workspace-tab="inventory"]').click();
    document.querySelector("#invRefreshBtn").click();
    const grid = document.querySelector("#invBackpackGrid");
    while (!grid.childElementCount) await new Promise(requestAnimationFrame);
    const search = document.querySelector("#invSearch");
    const type = (text) => () => {
      search.value = text;
      search.dispatchEvent(new Event("input", { bubbles: true }));
    };
    const click = (button) => () => document.querySelector(button).click();
    const order = document.querySelector("#invSort");
    const sortBy = (key) => () => {
      order.value = key;
      order.dispatchEvent(new Event("change"));
    };
    const changes = [
      ...["rarity", "type", "level"].map(sortBy),
      ...[type("s"), type("sh"), type(""), click("#invSortDirBtn"), click("#invNextPageBtn")],
    ];
    const times = [];
    for (let turn = 0; turn < 10 * changes.length; turn++) {
      const from = performance.now();
      changes[turn % changes.length]();
      grid.getBoundingClientRect();
      times.push(performance.now() - from);
      await new Promise(requestAnimationFrame);
    }
    return times;
  })()`)) as number[];
  return median(times);
}

interface Delays {
  usual: number;
  longest: number;
}

/**
 * What the page works before it shows other rows. `open` brings the list, and `changes` are expressions; with `type`
 * they enter words into the search.
 */
async function measureSearch(page: Page, search: string, open: string, changes: string): Promise<Delays> {
  const times = (await page.evaluate(`(async () => {
    ${open}
    const search = document.querySelector(${JSON.stringify(search)});
    const type = (text) => () => {
      search.value = text;
      search.dispatchEvent(new Event("input", { bubbles: true }));
    };
    const changes = [${changes}];
    const times = [];
    for (let turn = 0; turn < 10 * changes.length; turn++) {
      // What cards have changed meanwhile is none of it.
      document.body.getBoundingClientRect();
      const from = performance.now();
      changes[turn % changes.length]();
      document.body.getBoundingClientRect();
      times.push(performance.now() - from);
      await new Promise((resolve) => setTimeout(resolve, ${TYPING_MS}));
    }
    return times;
  })()`)) as number[];
  // The first of each is compiled while it runs.
  return { usual: median(times), longest: Math.max(...times.slice(times.length / 2)) };
}

/** A collection of many years. */
function measureSavedItems(page: Page): Promise<Delays> {
  const open = `
    const bookmarks = Array.from({ length: ${SAVED} }, (_, at) => ({
      id: "bench_" + at,
      name: ["Thornwick", "Longtide", "Hedgehold"][at % 3] + " " + at,
      group: "Collection " + (at % 25) + " / Part " + (at % ${FOLDERS}),
      serial: ${JSON.stringify(ITEM_CODE)} + at,
    }));
    const { ok, message } = await zorv.saveSerialBookmarks({ version: 1, bookmarks, folders: [] });
    if (!ok) throw new Error(message);
    document.querySelector('[data-workspace-section="saved"]').click();
    while (!document.querySelector(".bookmark-row")) await new Promise(requestAnimationFrame);
    const open = (at) => () => document.querySelectorAll("[data-saved-folder]")[at].click();`;
  const changes = 'type("t"), type("th"), type("thornwick 4"), type(""), open(1), open(60), open(0)';
  return measureSearch(page, "#bookmarkSearch", open, changes);
}

/** What the page works for each move of a panel that the player drags across all others of its tab. */
async function measureDrag(page: Page): Promise<Delays & { count: number }> {
  await page.evaluate(`
    localStorage.setItem("zorv.workspace.mode.v1", "classic");
    for (const notice of ["bootWelcome", "mobileAnnounce"]) {
      localStorage.setItem("zorv." + notice + ".dismissed.v2", "1");
    }`);
  await page.reload();
  await page.waitForFunction("!document.querySelector('#zorvBootSplash')");
  // A tour would open in the midst of it.
  await page.evaluate('state.noticesShown.push("tour")');
  const title = await page.waitForSelector(':has(+ [data-zorv-panel="boost-target"]) > .zorv-panel-title');
  const { x = 0, y = 0 } = (await title?.boundingBox()) ?? {};
  await page.mouse.move(x + 20, y + 10);
  await page.mouse.down();
  await page.mouse.move(x + 40, y + 30);
  await page.evaluate(`
    moves = [];
    addEventListener("pointermove", () => { from = performance.now(); }, true);
    addEventListener("pointermove", () => {
      document.body.getBoundingClientRect();
      moves.push(performance.now() - from);
    });`);
  for (const turn of Array(4).keys()) {
    await page.mouse.move(turn % 2 ? 100 : 1100, turn % 2 ? 200 : 600, { steps: 50 });
  }
  if (!(await page.$(".zorv-held"))) throw new Error("No panel is dragged");
  await page.mouse.up();
  const [count, times] = (await page.evaluate(
    '[document.querySelectorAll(".tab-panel.active [data-zorv-item]").length, moves]',
  )) as [number, number[]];
  return { count, usual: median(times), longest: Math.max(...times.slice(times.length / 2)) };
}

/** All actors of the game, as if they had been downloaded. */
async function measureActors(page: Page): Promise<Delays & { count: number; opened: number }> {
  const catalog = fullActorCatalog();
  const text = JSON.stringify(catalog);
  const { cache } = catalogPlaces(join(home, "plovrin-tools"), "");
  await mkdir(cache, { recursive: true });
  await writeFile(join(cache, KNOWN_FILES.dev_spawner_catalog), text);
  const manifest = catalogManifest(new Map([[KNOWN_FILES.dev_spawner_catalog, text]]));
  await writeFile(join(cache, MANIFEST), JSON.stringify(manifest));
  const opened = (await page.evaluate(`(async () => {
    ${WATCH}
    document.querySelector('[data-workspace-tab="dev-spawner"]').click();
    while (!document.querySelector(".dev-actor")) await new Promise(requestAnimationFrame);
    port1.close();
    return worst;
  })()`)) as number;
  const changes = 'type("e"), type("em"), type("ember br"), type("marsh"), type("")';
  const delays = await measureSearch(page, "#devActorSearch", "", changes);
  return { ...delays, count: catalog.actor_count ?? 0, opened };
}

/** What it takes to find the codes that a player looks for, letter by letter and with filters. */
function measureCatalog(): { usual: number; longest: number } {
  const makers = ["Jakobs", "Vladof", "Maliwan"];
  const entries = Array.from({ length: CATALOG }, (_, at) =>
    codeEntry({
      name: `${["Thornwick", "Longtide", "Hedgehold", "Sunspill"][at % 4]} ${at}`,
      manufacturer: makers[at % makers.length] ?? "",
      type: ["SMG", "Sniper", "Shield", "Heavy Weapon", "Classmod"][at % 5] ?? "",
      rarity: ["Legendary", "Epic", "Pearlescent"][at % 7] ?? "Rare",
      serial: codeOfText(`13, 0, 1, 50| 2, ${at}|| {1} {2} {3} {4} {5} {1:7} {13:[4 4 5]}|`),
      notes:
        "{1} - comp_05_legendary {2} - part_barrel_02 {3} - part_grip_02 {4} - part_mag_02 {5} - part_ele_fire",
      catalog_parameters: { votes: (at * 7919) % 500 },
    }),
  );
  const sorted = sortItemsByVotes(entries);
  for (const entry of sorted) prepareSearch(entry);
  const query = "legendary smg fire";
  const queries = Array.from(query, (_, end) => query.slice(0, end + 1));
  const times = [...queries, ...queries].flatMap((typed) =>
    ["All", "SMG"].map((type) => {
      const from = performance.now();
      const tests = [
        ...[matchesListingSection("Legit"), matchesSearchQuery(typed), matchesItemTypeFilter(type)],
        ...[
          matchesManufacturerFilter("Vladof"),
          matchesRarityFilter("Legendary"),
          matchesDlcFilter("Base Game"),
        ],
      ];
      const found = sorted.filter((entry) => tests.every((matches) => matches(entry)));
      if (found.length === 0) throw new Error(`Nothing found for ${typed}`);
      return performance.now() - from;
    }),
  );
  return { usual: median(times), longest: Math.max(...times.slice(times.length / 2)) };
}

async function measureCodes() {
  const toolFolder = resolve("app/python");
  const tools = createPythonTools({ toolFolder, packaged: false, resources: resolve(".") });
  const { serialToolsConvert } = serialToolsHandlers(tools);
  const from = performance.now();
  for (let turn = 0; turn < CODES; turn++) {
    const { ok, message } = await serialToolsConvert({ sender: { id: 1 } }, ITEM_CODE);
    if (!ok) throw new Error(message);
  }
  const through = performance.now() - from;
  tools.stop();

  const starts: number[] = [];
  for (let turn = 0; turn < 15; turn++) {
    const start = performance.now();
    const python = spawn("python3", ["-c", "import external_serial_tools"], { cwd: toolFolder });
    await once(python, "exit");
    starts.push(performance.now() - start);
  }
  return { through, apart: median(starts) * CODES };
}

/** Resident memory in kilobytes, as the system counts it. */
async function memoryOf(process: ChildProcess): Promise<number> {
  const ps = spawn("ps", ["-o", "rss=", "-p", String(process.pid)], { stdio: ["ignore", "pipe", "inherit"] });
  return Number(await said(ps, "stdout", "\n"));
}

async function measureMemory(host: ChildProcess) {
  const idle = spawn(process.execPath, ["--eval", "console.log('up'); setInterval(() => {}, 1000)"], {
    stdio: ["ignore", "pipe", "inherit"],
  });
  await said(idle, "stdout", "up");
  const [ours, empty] = await Promise.all([memoryOf(host), memoryOf(idle)]);
  idle.kill();
  // Linux alone tells them apart.
  const status = await readFile(`/proc/${host.pid}/status`, "utf8").catch(() => "");
  const part = (name: string) =>
    inMegabytes(Number(new RegExp(`${name}:\\s+(\\d+)`).exec(status)?.[1])).toFixed(0);
  const parts = status && `${part("RssAnon")} of its own, ${part("RssFile")} for the program of Node.js`;
  return { ours: inMegabytes(ours), empty: inMegabytes(empty), parts };
}

const print = (name: string, value: string, aim: string) =>
  process.stdout.write(`${name.padEnd(38)}${value.padEnd(66)}${aim}\n`);

try {
  const start = await measureStart();
  print(
    "Start until the page is usable",
    `${start.ours.toFixed(0)} ms, ${(start.ours / start.empty).toFixed(2)} × an empty window (${start.empty.toFixed(0)} ms)`,
    "aim: at most 1.5 ×",
  );
  print("  of which, in ms", start.parts, "");
  if (start.packaged) {
    print(
      "Start of what players download",
      `${start.packaged.toFixed(0)} ms, ${(start.packaged / start.ours).toFixed(2)} × as long as from source`,
      "aim: at most 1.1 ×",
    );
  }

  const port = await startGame();
  const { host } = await startHost({ ZORV_DEVTOOLS_PORT: "0" });
  const page = await connectPage(join(home, "plovrin-tools"));
  const sent = await measureCommand(page, port);
  print(
    "One game command from the page",
    `${sent.through.toFixed(2)} ms, ${(sent.through - sent.plain).toFixed(2)} ms more than a plain POST (${sent.plain.toFixed(2)} ms)`,
    "aim: at most 3 ms more",
  );

  // Before the lists below, which show such cards as well.
  const single = await measureSingleCards(page);
  print(
    "The picture of an item's card",
    `${single.others.toFixed(0)} ms, ${single.first.toFixed(0)} ms for the first, ${single.again.toFixed(0)} ms when it is known`,
    "aim: below 250 ms, 1000 ms for the first",
  );

  const { before, after } = await measureGrowth(page);
  print(
    "The page after ten minutes of polls",
    `${(after.memory - before.memory).toFixed(0)} KB more than ${before.memory.toFixed(0)}, ${after.listeners - before.listeners} listeners more than ${before.listeners}`,
    "aim: no growth",
  );

  const { translated, rewritten } = await measureTranslation(page);
  print(
    "The whole page in another language",
    `${translated.toFixed(1)} ms; to write its texts anew takes ${rewritten.toFixed(1)} ms`,
    "aim: below 50 ms",
  );

  const german = await measureStatus(page);
  await page.evaluate('zorvI18n.setLanguage("en")');
  const english = await measureStatus(page);
  print(
    "A status without news, translated",
    `${german.toFixed(2)} ms, ${(german - english).toFixed(2)} ms more than in English (${english.toFixed(2)} ms)`,
    "aim: no more",
  );
  const news = await measureStatus(page, (turn) =>
    command(port, { action: "set_target_player", payload: { target_player: `${turn % 4}` }, timeout: 10 }),
  );
  print(
    "A status in which the target changed",
    `${news.toFixed(2)} ms, ${(news - english).toFixed(2)} ms more than one without news`,
    "aim: below 4 ms",
  );

  print(
    `A backpack of ${CARRIED} in another order`,
    `${(await measureInventory(page)).toFixed(1)} ms`,
    "aim: below 16 ms, a frame",
  );
  const saved = await measureSavedItems(page);
  print(
    `${SAVED} saved items in ${FOLDERS} folders, searched and opened`,
    `${saved.usual.toFixed(1)} ms, ${saved.longest.toFixed(1)} ms at most`,
    "aim: below 16 ms, a frame",
  );
  const actors = await measureActors(page);
  print(
    `${actors.count} actors searched`,
    `${actors.usual.toFixed(1)} ms, ${actors.longest.toFixed(1)} ms at most; ${actors.opened.toFixed(0)} ms without an answer when they come`,
    "aim: below 16 ms, a frame",
  );
  print(
    `${PASTED} pasted codes checked and given`,
    `${(await measurePastedItems(page)).toFixed(0)} ms at most without an answer to the player`,
    "aim: below 50 ms",
  );

  const cards = await measureItemCards(page);
  print(
    `${PASTED} pasted codes shown as cards`,
    `${cards.worst.toFixed(0)} ms at most without an answer; all in ${cards.first.toFixed(0)} ms, again in ${cards.second.toFixed(0)} ms`,
    "aim: below 50 ms without an answer",
  );
  const [fresh, kept] = await measureCardPictures(page);
  print(
    `${PICTURES} cards as the game draws them`,
    `${fresh.time.toFixed(0)} ms, ${fresh.worst.toFixed(0)} at most without an answer; again in ${kept.time.toFixed(0)}, ${kept.worst.toFixed(0)} at most`,
    "aim: below 50 ms without an answer",
  );

  const drag = await measureDrag(page);
  print(
    `A panel dragged among ${drag.count}`,
    `${drag.usual.toFixed(1)} ms a move, ${drag.longest.toFixed(1)} ms at most`,
    "aim: below 16 ms, a frame",
  );

  const catalog = measureCatalog();
  print(
    `${CATALOG} codes of the catalog searched and filtered`,
    `${catalog.usual.toFixed(1)} ms, ${catalog.longest.toFixed(1)} ms at most`,
    "aim: below 16 ms, a frame",
  );

  const codes = await measureCodes();
  print(
    "1,000 item codes decoded",
    `${codes.through.toFixed(0)} ms, ${(codes.through / codes.apart).toFixed(3)} × as long as with a Python start for each`,
    "aim: below 0.2 ×",
  );

  const memory = await measureMemory(host);
  print(
    "Memory of the host",
    `${memory.ours.toFixed(0)} MB, ${(memory.ours / memory.empty).toFixed(2)} × an idle Node.js (${memory.empty.toFixed(0)} MB)`,
    "aim: below 120 MB",
  );
  print("  of which, in MB", memory.parts, "");
  await endHost(host);
} finally {
  for (const child of started) child.kill();
  await rm(home, { recursive: true, force: true, maxRetries: 10 });
}
