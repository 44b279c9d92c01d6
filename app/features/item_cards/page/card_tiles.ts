/** Cards in long lists: each is drawn once it comes near to what the player sees. */

import type { StatusView } from "../../../page/game/status_views.ts";
import { recordsOf } from "../../../shared/loose_values.ts";
import { sharedRun } from "../../../shared/shared_run.ts";
import type { CardHost } from "./card_loader.ts";
import { drawRefusal, isAnyRefused, isStillRefused, tellNoGame } from "./card_refusal.ts";
import { fillBl4ItemCard, shownEntries } from "./item_card.ts";

/** Those in sight never wait for many that were only scrolled past. */
const MOST_AT_ONCE = 4;
/** What passes in less is not worth a start. */
const PAUSE_MS = 30;
const NEAR = "200px";

/** In the order in which they came near. */
const near = new Set<CardHost>();
let underWay = 0;
let isFlushDue = false;

function note(changes: readonly IntersectionObserverEntry[]): void {
  for (const { target, isIntersecting } of changes) {
    if (isIntersecting) near.add(target as CardHost);
    else near.delete(target as CardHost);
  }
  if (!isFlushDue) setTimeout(flushSavedCards, PAUSE_MS);
  isFlushDue = true;
}

/** A list may scroll by itself, or with the page. */
const margins: IntersectionObserverInit & { scrollMargin: string } = { rootMargin: NEAR, scrollMargin: NEAR };
let observer: IntersectionObserver | undefined;

/** What leaves the page is no longer near, and is forgotten. */
function watch(card: Element): void {
  observer ??= new IntersectionObserver(note, margins);
  observer.observe(card);
}

function flushSavedCards(): void {
  isFlushDue = false;
  for (const card of near) {
    if (underWay >= MOST_AT_ONCE) return;
    near.delete(card);
    observer?.unobserve(card);
    // What was missing out of sight may have been put away since.
    if (!card.cardRequest || lacksPicture(card)) void draw(card);
  }
}

async function draw(card: CardHost): Promise<void> {
  underWay++;
  try {
    await bringItemCard(card, shownEntries.get(card));
  } finally {
    underWay--;
    flushSavedCards();
  }
}

/** A busy game has time soon, or after a while. What still fails then is due to the item. */
const PAUSES_MS = [2000, 10_000, 60_000];
const failures = new WeakMap<CardHost, { entry: unknown; count: number }>();

/** Also for a card that stands alone: by the time that one has failed, the same place may show another item. */
export async function bringItemCard(card: CardHost, entry: unknown): Promise<void> {
  await fillBl4ItemCard(card, entry).cardRequest;
  if (!card.cardRequest || shownEntries.get(card) !== entry || !isMissing(card)) return;
  const known = failures.get(card);
  const count = known && known.entry === entry ? known.count : 0;
  failures.set(card, { entry, count: count + 1 });
  const pause = PAUSES_MS[count];
  if (pause) setTimeout(() => shownEntries.get(card) === entry && isMissing(card) && watch(card), pause);
}

/** Of an item that the page lists. */
export function createBl4ItemCard(entry: unknown): CardHost {
  const card = document.createElement("div");
  card.className = "bl4-item-card";
  shownEntries.set(card, entry);
  watch(card);
  return card;
}

/** Of an item that the user keeps, or would: any record with its `serial`. */
export function savedItemCard(item: unknown): CardHost {
  const card = createBl4ItemCard(item);
  card.classList.add("saved-item-card");
  card.textContent = "Loading item card…";
  return card;
}

const WITHOUT_PICTURE = ".bl4-item-card:not(:has(img, iframe))";

/** Not in a place that was emptied since: nobody wants its last item there any more. */
const lacksPicture = (card: CardHost): boolean =>
  card.matches(`${WITHOUT_PICTURE}:has(> .item-card-caption)`);

/** What the game refuses to all has its own end. */
const isMissing = (card: CardHost): boolean =>
  card.isConnected && !card.dataset.refusedCard && lacksPicture(card);

/** Whoever does what a card asks for, such as starting the game, gets the card. */
const fillMissing = sharedRun(async () => {
  if (!document.querySelector(WITHOUT_PICTURE)) return;
  // The host may still believe that there is no game.
  await zorv.beginNativePreview();
  if (await isStillRefused()) return;
  for (const card of document.querySelectorAll<CardHost>(WITHOUT_PICTURE)) {
    // One that is being drawn may still get its picture.
    card.cardRequest?.then(() => {
      if (shownEntries.has(card) && lacksPicture(card)) watch(card);
    });
  }
});

/** Not all reasons for a refusal are in the status. */
const AGAIN_MS = 10_000;
let triedAt = 0;

export const missingCards: StatusView = {
  name: "missing cards",
  // Cards are missing without the game, and while it has guests.
  part: ({ players }) => recordsOf(players).map(({ name }) => name),
  isBehind: () => isAnyRefused() && performance.now() - triedAt > AGAIN_MS,
  clear: tellNoGame,
  show() {
    triedAt = performance.now();
    drawRefusal();
    return fillMissing();
  },
};
