/** What the player reads before his codes go to anybody. */

import { html } from "lit-html";
import type { Answer } from "../../../page/actions/answers.ts";
import type { Route } from "../../../page/actions/command.ts";
import type { Question } from "../../../page/actions/dialogs.ts";
import { grouped } from "../../../page/controls/lines.ts";
import type { readDeliveryFields } from "../../delivery/page/index.ts";
import type { Scope } from "../../party/page/index.ts";
import { countOf, hiddenNote, nameOf } from "./chosen_codes.ts";
import type { CatalogItem } from "./known_items.ts";
import type { LevelCheck } from "./level_check.ts";

const MOST_NAMED = 5;

export interface PendingDelivery extends LevelCheck<CatalogItem>, ReturnType<typeof readDeliveryFields> {
  mode: Scope;
  /** What was chosen: some of it may be left out, as its level can't be changed. */
  items: readonly CatalogItem[];
  /** What was ticked of it. */
  chosen: ReadonlySet<string>;
  /** As the player reads it. */
  destination: string;
  route: Route;
  answer: Answer;
}

export function questionBefore(delivery: PendingDelivery): Question {
  const { codes, failures } = delivery;
  const data = [...(codes.length > 1 ? [namesOf(codes)] : []), ...failures];
  return {
    name: "bl4InlineConfirm",
    title: "Delivery",
    text: textsOf(delivery).join("\n\n"),
    more: html`${data.map((line) => html`<p class="quiet" data-i18n-skip>${line}</p>`)}`,
    confirm: "Confirm",
    isFinal: false,
    isLikelyMeant: true,
  };
}

/** What a number leaves open. */
function namesOf(codes: readonly CatalogItem[]): string {
  const more = codes.length - MOST_NAMED;
  const names = codes.slice(0, MOST_NAMED).map(nameOf);
  return [...names, ...(more > 0 ? [`+${grouped(more)}`] : [])].join(", ");
}

function textsOf({ codes, items, copies, destination, override, level }: PendingDelivery): string[] {
  const [first, ...others] = codes;
  const what = first && !others.length ? `"${nameOf(first)}"` : countOf(codes);
  const skipped = items.length - codes.length;
  return [
    `Deliver ${what} to ${destination}${override ? ` at level ${level}` : ""}?`,
    hiddenNote(codes),
    copies > 1 ? `Copies: ${copies} each → ${codes.length * copies} total serials.` : "",
    skipped ? `${skipped} selected code(s) will be skipped because their level could not be changed.` : "",
  ].filter(Boolean);
}
