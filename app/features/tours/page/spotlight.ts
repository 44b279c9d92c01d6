/** Leads the player to what a step is about, frames it, and keeps the card beside it however the page moves. */

import { reveal } from "../../../page/reveal.ts";
import { applyLayoutToolbarVisible } from "../../../page/view/view_preferences.ts";
import { type Box, placeBeside } from "./placement.ts";
import type { TourStep } from "./steps/step.ts";

/** Between the frame and what is in it. */
const PAD = 8;

const spotlight = document.createElement("div");
spotlight.id = "walkthroughSpotlight";
spotlight.hidden = true;
document.body.append(spotlight);

function bring({ at, on }: TourStep): HTMLElement | undefined {
  const place = on && document.querySelector<HTMLElement>(on);
  if (place) reveal(place);
  let shown: HTMLElement | undefined;
  for (const selector of at) {
    const element = document.querySelector<HTMLElement>(selector);
    if (!element) continue;
    // It stays: whoever has been shown it goes on with it.
    if (element.closest(".zorv-layout-toolbar-host")) applyLayoutToolbarVisible(true);
    shown = reveal(element);
    if (shown === element) break;
  }
  // A field belongs to its words, and a panel to its title.
  if (shown?.matches("[data-zorv-item] > *")) return shown.parentElement ?? undefined;
  return shown?.closest("label") ?? shown;
}

function frame({ left, top, width, height }: Box): void {
  const [right, bottom] = [left + width + PAD, top + height + PAD];
  const edges = [top - PAD, innerWidth - right, innerHeight - bottom, left - PAD];
  spotlight.style.inset = edges.map((edge) => `${Math.max(0, edge)}px`).join(" ");
  spotlight.hidden = false;
}

function center(card: HTMLElement): void {
  card.style.inset = "";
  card.classList.remove("anchored");
  // Behind the card, also once the window has another size: what is left of it darkens the page.
  spotlight.style.inset = "50%";
  spotlight.hidden = false;
}

/** So much of something is enough to find it by. */
const LEAST_SEEN = 24;

function isInSight(target: HTMLElement): boolean {
  if (!target.checkVisibility({ visibilityProperty: true })) return false;
  const { top, bottom } = target.getBoundingClientRect();
  const page = target.closest(".tab-shell")?.getBoundingClientRect();
  const seen = Math.min(bottom, page?.bottom ?? innerHeight) - Math.max(top, page?.top ?? 0);
  return seen >= Math.min(LEAST_SEEN, (bottom - top) / 2);
}

function place(card: HTMLElement, target: HTMLElement): void {
  // The player has gone elsewhere: the card waits for him at the foot of the window, below what he has come for.
  if (!isInSight(target)) {
    const left = Math.min(card.getBoundingClientRect().left, innerWidth - card.offsetWidth);
    card.style.inset = `auto auto ${PAD}px ${left}px`;
    card.classList.add("anchored");
    spotlight.hidden = true;
    return;
  }
  const size = { width: card.offsetWidth, height: card.offsetHeight };
  const view = { width: innerWidth, height: innerHeight };
  const placed = placeBeside(target.getBoundingClientRect(), size, view);
  if (!placed) {
    center(card);
    return;
  }
  const { left, top } = placed.card;
  card.style.inset = `${top}px auto auto ${left}px`;
  card.classList.add("anchored");
  frame(placed.frame);
}

/** What is looked at now. */
let current: symbol | undefined;

/** The player has begun to do something on the page since: from then on, it moves by his hand alone. */
let isHis = false;

for (const use of ["pointerdown", "wheel", "keydown"]) {
  const note = ({ target }: Event): void => {
    isHis ||= !(target instanceof Element && target.closest("#walkthroughModal"));
  };
  window.addEventListener(use, note, { capture: true, passive: true });
}

export function pointAt(step: TourStep, card: HTMLElement): void {
  const turn = Symbol();
  current = turn;
  isHis = false;
  const target = bring(step);
  if (!target) {
    center(card);
    return;
  }
  // Panels glide, lists fill, players scroll: no event tells of all that.
  const look = (): void => {
    if (current !== turn) return;
    // A page that has just been opened may still draw itself anew. Later, that would lead him back from elsewhere.
    if (!target.isConnected && !isHis) {
      pointAt(step, card);
      return;
    }
    // A list that has come late may have pushed it away.
    if (!isHis && target.checkVisibility() && !isInSight(target)) target.scrollIntoView();
    place(card, target);
    requestAnimationFrame(look);
  };
  look();
}

export function stopPointing(): void {
  current = undefined;
  spotlight.hidden = true;
}
