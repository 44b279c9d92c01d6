/** Finds any page, panel or control by its name, and goes there. */

import { html, render } from "lit-html";
import { setLine } from "../controls/lines.ts";
import { elementGroup } from "../elements.ts";
import { ZorvTranslateUi } from "../language/page_translator.ts";
import { stateSlice } from "../state.ts";
import { closeNavigation } from "../workspace/sidebar.ts";
import { collectAppFinderEntries, type FinderEntry } from "./entries.ts";
import { isFinderKey } from "./finder_key.ts";
import { appFinderScore } from "./score.ts";

const MOST_RESULTS = 14;

const { appFinderInput, appFinderResults, appFinderNothing } = elementGroup({
  appFinderInput: "input",
  appFinderResults: "div",
  appFinderNothing: "p",
});

export const finderState = stateSlice({
  /** The player finds his way by himself. */
  finderNavigated: false,
});

/** What is listed; nothing while the list is closed. */
let matches: readonly FinderEntry[] = [];
let current = 0;
/** Where the player was when he called the finder. */
let calledFrom: Element | null = null;

/** As the page shows it; players know the English names of the game as well. */
const translated = (entry: FinderEntry): FinderEntry => ({
  ...entry,
  title: ZorvTranslateUi.text(entry.title),
  hint: ZorvTranslateUi.text(entry.hint),
});

function scoreOf(entry: FinderEntry, query: string): number {
  const score = Math.max(appFinderScore(entry, query), appFinderScore(translated(entry), query));
  // By its very name, he means it.
  return entry.isForGuests ? (score === 100 ? 99 : score / 100) : score;
}

function findMatches(): FinderEntry[] {
  const query = appFinderInput.value;
  if (!query.trim()) return [];
  return collectAppFinderEntries()
    .map((entry) => ({ entry, score: scoreOf(entry, query) }))
    .filter(({ score }) => score > 0)
    .sort((one, other) => other.score - one.score)
    .slice(0, MOST_RESULTS)
    .map(({ entry }) => entry);
}

function show(entries: readonly FinderEntry[], wanted = 0): void {
  matches = entries;
  current = Math.max(0, Math.min(wanted, matches.length - 1));
  render(
    matches.map(
      (entry, index) =>
        html`<div
          id=${`appFinderOption-${index}`}
          class=${index === current ? "active" : ""}
          role="option"
          aria-selected=${index === current}
          @click=${() => choose(entry)}
        >${entry.title} <small>${entry.hint}</small></div>`,
    ),
    appFinderResults,
  );
  appFinderResults.hidden = !matches.length;
  appFinderInput.ariaExpanded = String(matches.length > 0);
  appFinderInput.setAttribute("aria-activedescendant", matches.length ? `appFinderOption-${current}` : "");
  appFinderResults.children[current]?.scrollIntoView({ block: "nearest" });
}

function search(wanted = 0): void {
  show(findMatches(), wanted);
  const isLost = !matches.length && appFinderInput.value.trim() !== "";
  setLine(appFinderNothing, isLost ? "Nothing found. Try a shorter or another word." : "");
}

function close(): void {
  show([]);
  setLine(appFinderNothing, "");
}

function choose(entry: FinderEntry | undefined): void {
  if (!entry) return;
  finderState.finderNavigated = true;
  close();
  const { title, hint } = translated(entry);
  entry.open(hint ? `${title}, ${hint}` : title);
}

const keys: Readonly<Record<string, () => void>> = {
  ArrowDown: () => (matches.length ? show(matches, current + 1) : search()),
  ArrowUp: () => (matches.length ? show(matches, current - 1) : search(MOST_RESULTS)),
  Enter: () => choose(matches[current]),
  Escape() {
    if (!matches.length && calledFrom instanceof HTMLElement) calledFrom.focus();
    close();
  },
};

export function wireAppFinder(): void {
  appFinderInput.addEventListener("input", () => search());
  appFinderInput.addEventListener("focus", () => search());
  appFinderInput.addEventListener("mousedown", (event) => {
    // He may be mending his word.
    if (matches.length || appFinderNothing.textContent) return;
    // It would put the caret into the last word, which the next one is to replace.
    event.preventDefault();
    openAppFinder();
  });
  appFinderInput.addEventListener("blur", () => {
    calledFrom = null;
    close();
  });
  appFinderInput.addEventListener("keydown", (event) => {
    const run = event.isComposing ? undefined : keys[event.key];
    if (!run) return;
    event.preventDefault();
    run();
  });
  // A click must not close the list before it has chosen.
  appFinderResults.addEventListener("mousedown", (event) => event.preventDefault());
  // Cards keep keys to themselves.
  document.addEventListener("keydown", reactToKey, true);
}

function reactToKey(event: KeyboardEvent): void {
  if (!isFinderKey(event)) return;
  event.preventDefault();
  openAppFinder();
}

export function openAppFinder(): void {
  closeNavigation();
  if (document.activeElement !== appFinderInput) calledFrom = document.activeElement;
  appFinderInput.focus();
  appFinderInput.select();
}
