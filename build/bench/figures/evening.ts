/*
 * Follows one page through a long session: the backpacks of three players are read and scrolled
 * through, then left, and at last the inventory is searched many times and opened again and again.
 * It reports the longest silence while cards come, the memory after the looks and again after
 * leaving, and the time to open the backpack. The steps build on each other in one page, so their
 * order is part of what is measured.
 */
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
    // The player can be chosen only once the list offers him.
    await bench.until(() => bench.find("#invTargetSelect").querySelector(`[value="${player}"]`));
    bench.enter("#invTargetSelect", player);
    bench.click("#invRefreshBtn");
    // Cuts the number and the bar off, so "1|Bob" is awaited as "Bob". This holds for numbers of
    // one digit.
    await bench.until(() => bench.find("#invReading").textContent === player.slice(2));
    // By then, the list itself has been drawn.
    await bench.until(() => document.querySelector("#invBackpackGrid .item-card-thumbnail"));
    // Each item is scrolled into view and its picture awaited before the next, so the silence
    // covers the arrival of the whole list as it stood at the start.
    const silence = await bench.longestSilence(async () => {
      for (const item of document.querySelectorAll("#invBackpackGrid > .item")) {
        item.scrollIntoView({ block: "nearest" });
        await bench.until(() => item.querySelector(".item-card-thumbnail"));
      }
    });
    return { silence, copy: bench.copyTime("#invBackpackGrid") };
  }, player);

const leave = (page: Page) => page.evaluate(() => bench.click("#workspaceBackBtn"));

/** Searches that often, and then goes back and forth. */
const searchAndLeave = (page: Page) =>
  page.evaluate(async (searches) => {
    bench.click('[data-workspace-tab="inventory"]');
    for (let turn = 0; turn < searches; turn++) {
      // Each turn empties the list and fills it again, which makes 1000 inputs, and the last one
      // leaves the search empty.
      for (const text of ["no such item", ""]) bench.enter("#invSearch", text);
    }
    const ours: number[] = [];
    const baseline: number[] = [];
    for (let turn = 0; turn < 15; turn++) {
      // The inventory is open when the loop begins, so going back comes first and opening second.
      // Swapped, both clicks would lead to where the page already is.
      baseline.push(bench.timeOf(() => bench.click("#workspaceBackBtn")));
      await new Promise(requestAnimationFrame);
      ours.push(bench.timeOf(() => bench.click('[data-workspace-tab="inventory"]')));
      await new Promise(requestAnimationFrame);
    }
    return { ours, baseline };
  }, SEARCHES);

/** What is left of an evening in the page. */
export async function* figures(): Figures {
  const { page } = await openApplication();
  const own = await pageProcess(page);
  // Read before the first look, since both later memory figures are set against this one value.
  const before = [memoryOf(own)];
  const looks = [];
  for (const player of ["0|Alice", "1|Bob", "2|Cara"]) looks.push(await lookThrough(page, player));
  yield {
    name: "While the cards of three backpacks come: the longest time without an answer",
    ours: looks.map(({ silence }) => silence),
    baseline: looks.map(({ copy }) => copy),
    than: "a copy of the list",
    aim: 2.5,
  };
  const memory = { baseline: before, than: "at the start", unit: "MB" };
  yield { name: "Memory of the page after them", ours: [memoryOf(own)], ...memory, aim: 2.2 };
  await leave(page);
  // Without this wait, the reading would come before the page has let go of what was left.
  await delay(FREED_MS);
  yield { name: "… after they were left", ours: [memoryOf(own)], ...memory, aim: 1.5 };

  const opened = await searchAndLeave(page);
  yield { name: `The backpack opened after ${SEARCHES} searches`, ...opened, than: "Home", aim: 2 };
}
