/** Where the page gets the catalog from, and what it says of that. */

import { whileDisabled } from "../../../page/controls/buttons.ts";
import { grouped, type Kind, setTexts } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { messageOf } from "../../../shared/errors.ts";
import { sharedRun } from "../../../shared/shared_run.ts";
import type { DataCatalogRefreshResult } from "../../data_catalogs/shared/index.ts";
import { clearCatalog } from "../../item_cards/page/index.ts";
import { sortItemsByVotes } from "../shared/catalog_pages.ts";
import { prepareSearch } from "../shared/catalog_search.ts";
import type { CodeCatalogEntry, CodeCatalogReply, CodeCatalogResult } from "../shared/code_catalog.ts";
import { catalogState, markCodes, renewCatalog } from "./catalog_state.ts";
import { offerFoundChoices, readChoices } from "./filter_choices.ts";

const { bl4Status, bl4DataAnswer, bl4RefreshQebBtn, bl4RefreshVazaridedBtn } = elementGroup({
  bl4Status: "p",
  bl4DataAnswer: "p",
  bl4RefreshQebBtn: "button",
  bl4RefreshVazaridedBtn: "button",
});

export { bl4Status };

function tellTexts(texts: readonly string[], kind: Kind): void {
  // The menu with the refreshes lies over the list's own line.
  for (const line of [bl4Status, bl4DataAnswer]) setTexts(line, texts, kind);
}

export const setBl4Status = (text: string, kind: Kind = ""): void => tellTexts([text], kind);

let newestReading = 0;

/** Each reply has the whole catalog, and none waits for another: a site may be silent for a minute. */
async function ask(request: () => Promise<CodeCatalogReply>): Promise<CodeCatalogReply> {
  const reply = await request().catch((error) => ({ ok: false as const, message: messageOf(error) }));
  if (!reply.ok) return reply;
  const { reading = newestReading } = reply;
  if (reading >= newestReading) accept(reply);
  newestReading = Math.max(reading, newestReading);
  return reply;
}

function accept({ entries, filters }: CodeCatalogResult): void {
  clearCatalog();
  offerFoundChoices(filters);
  // Here each code is known by itself: the id that a list has given it goes when the list does.
  const sorted = sortItemsByVotes(entries.map((entry) => ({ ...entry, id: entry.serial })));
  renewCatalog(sorted, readChoices());
  prepareInIdleMoments(sorted);
}

/** So that the first search is as quick as the next. */
function prepareInIdleMoments(entries: readonly CodeCatalogEntry[]): void {
  const rest = entries.values();
  const prepareSome = (idle: IdleDeadline): void => {
    while (idle.timeRemaining() > 1) {
      const { done, value } = rest.next();
      if (done) return;
      prepareSearch(value);
    }
    requestIdleCallback(prepareSome);
  };
  requestIdleCallback(prepareSome);
}

const tell = (texts: readonly string[], { warnings }: CodeCatalogResult, kind: Kind = "ok"): void =>
  tellTexts([...texts, ...warnings], warnings.length ? "warning" : kind);

const countOf = ({ counts, entries }: CodeCatalogResult): string => grouped(counts.merged || entries.length);

const loadOnce = sharedRun(load);

export const isLoading = (): boolean => loadOnce.current() !== undefined;

/** Once it is there, it stays as it is until there are newer lists. */
export async function loadBl4Catalog(): Promise<void> {
  if (catalogState.bl4Entries.length) return;
  const loading = loadOnce();
  // An empty list says that it is on its way, and afterwards what has become of that.
  markCodes({});
  await loading.finally(() => markCodes({}));
}

let isBehind = false;

/** Whoever has not opened the catalog yet gets them when he does. Nobody begins anew in it unasked. */
export function noteNewerLists({ updated = [] }: DataCatalogRefreshResult): void {
  if (isLoading() || catalogState.bl4Entries.length) isBehind ||= updated.length > 0;
}

export async function renewLists({ message, soft }: DataCatalogRefreshResult): Promise<void> {
  if (!isBehind) return;
  isBehind = false;
  const reply = await ask(zorv.loadBl4Catalog);
  if (!reply.ok) return setBl4Status(reply.message, "bad");
  tell([message, loadedText(reply)], reply, soft ? "warning" : "");
}

async function load(): Promise<void> {
  setBl4Status("Loading saved BL4 catalogs...");
  const reply = await ask(zorv.loadBl4Catalog);
  if (!reply.ok) return setBl4Status(reply.message || "BL4 Codes catalog could not be loaded.", "bad");
  tell([loadedText(reply)], reply, "");
}

function loadedText(reply: CodeCatalogResult): string {
  const { lootlemon, custom, qeb, vazarided } = reply.counts;
  const lists = `${grouped(lootlemon)} Lootlemon, ${grouped(custom)} custom, ${grouped(qeb)} QEB, ${grouped(vazarided)} Vazarided`;
  return `Loaded ${countOf(reply)} unique codes (${lists}).`;
}

export const refreshBl4QebCatalog = (): Promise<void> =>
  whileDisabled([bl4RefreshQebBtn], async () => {
    const { codeSite } = await zorv.pictureSites();
    setBl4Status(`Getting new codes from ${new URL(codeSite).hostname}...`);
    const reply = await ask(zorv.refreshQebCatalog);
    if (!reply.ok) return setBl4Status(reply.message || "QEB refresh failed.", "bad");
    const { refreshed, counts } = reply;
    tell(
      [
        `Refreshed ${grouped(refreshed ?? counts.qeb)} QEB code(s).`,
        `Loaded ${countOf(reply)} unique BL4 code(s); ${grouped(counts.duplicatesCollapsed)} exact duplicate serial(s) collapsed.`,
      ],
      reply,
    );
  });

export const refreshBl4VazaridedCatalog = (): Promise<void> =>
  whileDisabled([bl4RefreshVazaridedBtn], async () => {
    setBl4Status("Checking The Vazarided for published rolls...");
    const reply = await ask(zorv.refreshVazaridedCatalog);
    if (!reply.ok) {
      const reason = reply.message || "Unable to refresh the Vazarided catalog.";
      return setBl4Status(`Vazarided refresh failed: ${reason}`, "bad");
    }
    const found = reply.unchanged ? "Vazarided is up to date." : "Vazarided refreshed.";
    tell([found, `${grouped(reply.counts.vazarided)} published rolls.`], reply);
  });
