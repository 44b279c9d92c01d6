import { setTimeout as delay } from "node:timers/promises";
import type { Page } from "puppeteer-core";
import { openApplication } from "../application.ts";
import type { Figures } from "../figure.ts";
import { memoryOf, pageProcess } from "../metrics.ts";

const SEARCHES = 500;
/** The page frees its memory a while after the player has left what he looked at. */
const FREED_MS = 15_000;

/** Reads what this player carries and scrolls through it, for as long as cards come. */
const lookThrough = (page: Page, player: string) =>
  page.evaluate(async (player) => {
    bench.click('[data-workspace-tab="inventory"]');
    await bench.until(() => bench.find("#invTargetSelect").querySelector(`[value="${player}"]`));
    bench.enter("#invTargetSelect", player);
    bench.click("#invRefreshBtn");
    await bench.until(() => bench.find("#invReading").textContent === player.slice(2));
    // By then, the list itself has been drawn.
    await bench.until(() => document.querySelector("#invBackpackGrid .item-card-thumbnail"));
    const silence = await bench.longestSilence(async () => {
      for (const item of document.querySelectorAll("#invBackpackGrid > .item")) {
        item.scrollIntoView({ block: "nearest" });
        await bench.until(() => item.querySelector(".item-card-thumbnail"));
      }
    });
    return { silence, copy: bench.copyTime("#invBackpackGrid") };
  }, player);

const leave = (page: Page) => page.evaluate(() => bench.click("#workspaceBackBtn"));

/** How long the page takes to show the backpack again, ten times. */
const comeBack = (page: Page) =>
  page.evaluate(async () => {
    const times: number[] = [];
    for (let turn = 0; turn < 10; turn++) {
      bench.click("#workspaceBackBtn");
      await new Promise(requestAnimationFrame);
      times.push(bench.timeOf(() => bench.click('[data-workspace-tab="inventory"]')));
    }
    return times;
  });

const search = (page: Page, times: number) =>
  page.evaluate((times) => {
    for (let turn = 0; turn < times; turn++) {
      for (const text of ["no such item", ""]) bench.enter("#invSearch", text);
    }
  }, times);

/** What is left of an evening in the page. */
export async function* figures(): Figures {
  const { page } = await openApplication();
  const own = await pageProcess(page);
  const before = [memoryOf(own)];
  const looks = [];
  for (const player of ["0|Alice", "1|Bob", "2|Cara"]) looks.push(await lookThrough(page, player));
  yield {
    name: "While the cards of three backpacks come: the longest time without an answer",
    ours: looks.map(({ silence }) => silence),
    baseline: looks.map(({ copy }) => copy),
    than: "a copy of the list",
    aim: 3,
  };
  const memory = { baseline: before, than: "at the start", unit: "MB" };
  yield { name: "Memory of the page after them", ours: [memoryOf(own)], ...memory, aim: 2 };
  await leave(page);
  await delay(FREED_MS);
  yield { name: "… after they were left", ours: [memoryOf(own)], ...memory, aim: 1.5 };

  const first = await comeBack(page);
  await search(page, SEARCHES);
  const last = await comeBack(page);
  const than = "before";
  yield {
    name: `The backpack opened after ${SEARCHES} searches`,
    ours: last,
    baseline: first,
    than,
    aim: 1.5,
  };
}
