/** What becomes of the items that were sent: the game's status tells of it, also where its answer never came. */

import type { BridgeStatus, SerialDeliveryProgress } from "../../shared/bridge.ts";
import { numberOf, recordOf, recordsOf, textOf } from "../../shared/loose_values.ts";
import { serialDeliveryFingerprint } from "../game/poll_coordinator.ts";
import type { Answer, Told } from "./answers.ts";
import { annotateDeliveryFailureMessage } from "./delivery_readiness.ts";

interface LastTold {
  fingerprint: string;
  /** A delivery that the game is at work on, and that none of the orders is for. */
  others?: SerialDeliveryProgress;
}

export interface Order {
  answer: Answer;
  items: number;
  /** Its name, where it is one: another one's end would read the same. */
  item?: string;
  /** The game has answered that it will do it. */
  isAccepted: boolean;
  /** The one player of several whom they are for; empty otherwise. */
  receiver: string;
  /** What `told` gave just before the order went out. */
  before: LastTold;
}

interface OpenOrder extends Order {
  sentAt: number;
  /** What the game last told of it while it was at work on it. */
  seen?: SerialDeliveryProgress;
  quietStatuses: number;
}

/** The game takes up a delivery a moment after it was ordered, and a short one may be over before anybody looks. */
const QUIET_STATUSES = 3;

/** A short delivery is over before the next poll would come. */
export const FIRST_LOOK_MS = 200;

/** It may have been closed, or only load a map. */
const GAME_GONE =
  "The game has not answered yet. The items may be on their way: look into the backpack before you send them again.";
const NOT_TOLD =
  "The game has accepted it, but tells nothing more of it. Look into the backpack before you send again.";
const OVERTAKEN = "Sent, no problem reported.";
const UNHEARD =
  "The game has not answered, and tells of no delivery. Look into the backpack before you send again.";

/** How the page calls a player. */
interface Labels {
  labelOf(name: string): string;
  /** Within a sentence. */
  spokenLabel(name: string): string;
  /** Who is in the party, by name. */
  party(): readonly string[];
}

export function createOrders({ labelOf, spokenLabel, party }: Labels) {
  /** In the order in which they were sent, which is the one in which the game works through them. */
  let open: OpenOrder[] = [];
  /** Those that were open when the game fell silent. */
  let doubted: OpenOrder[] = [];
  let lastTold = "";
  let lastProgress: SerialDeliveryProgress = {};

  const isNews = ({ before }: OpenOrder): boolean => lastTold !== before.fingerprint;

  const isOver = (order: OpenOrder): boolean =>
    ++order.quietStatuses >= (isNews(order) ? QUIET_STATUSES - 1 : QUIET_STATUSES);

  /** What was under way before this one is none of its news, and neither is its end. */
  function passOver(order: OpenOrder, progress: SerialDeliveryProgress): void {
    const { fingerprint, others } = order.before;
    if (!others) return;
    if (!isContinued(others, progress, party())) order.before = { fingerprint };
    else order.before = { fingerprint: lastTold, ...(progress.active === true && { others: progress }) };
  }

  function end(order: OpenOrder, outcome: Told): void {
    open = open.filter((other) => other !== order);
    const { receiver, answer, item } = order;
    const isNamed = [receiver, labelOf(receiver)].some((name) => outcome.text.includes(name));
    const details = [item, !isNamed && spokenLabel(receiver)].filter(Boolean).join(", ");
    answer.tell(details ? { ...outcome, details: `(${details})` } : outcome);
  }

  /** One that was started anew knows of no delivery, and one that a load has broken off comes to no end. */
  function takeUpDoubted({ active, complete, percent }: SerialDeliveryProgress): void {
    if (active === true || complete === true || percent === 100) {
      for (const { isAccepted, answer } of doubted) {
        if (isAccepted) answer.tell({ text: "Delivery accepted.", kind: "warning", isOpen: true });
      }
      open = [...doubted, ...open];
    }
    doubted = [];
  }

  return {
    /** What the last status said of deliveries: another one tells of a newer delivery. */
    told(): LastTold {
      const isOthers = lastProgress.active === true && !open.some(({ seen }) => seen === lastProgress);
      return { fingerprint: lastTold, ...(isOthers && { others: lastProgress }) };
    },

    areOpen: (): boolean => open.length > 0,

    /** The first status of a game that is there again decides about those in doubt: a later one may be of others. */
    areAwaited: (): boolean => open.length + doubted.length > 0,

    follow(order: Order): void {
      open.push({ ...order, sentAt: performance.now(), quietStatuses: 0 });
    },

    /** `askedAt` is when the status was asked for, on the clock of `performance.now`. */
    read({ serial_delivery, queue }: Pick<BridgeStatus, "serial_delivery" | "queue">, askedAt: number): void {
      const progress = recordOf(serial_delivery);
      lastTold = serialDeliveryFingerprint(progress);
      lastProgress = progress;
      takeUpDoubted(progress);
      for (const order of open) passOver(order, progress);
      // The others were sent while this status was on its way.
      const known = open.filter(({ sentAt }) => sentAt <= askedAt);
      if (progress.active === true) {
        const awaited = known.filter(({ before }) => !before.others);
        // The game may count the items in its own way.
        const current =
          awaited.find((order) => isOf(order, progress, party())) ??
          awaited.find((order) => !isForAnother(order, progress, party()));
        if (!current) return;
        for (const order of known.slice(0, known.indexOf(current))) end(order, overtaken(order));
        current.seen = progress;
        return;
      }
      for (const order of known) {
        // What the game put off, as in a pause, has not begun.
        if (!order.seen && (numberOf(queue) || !isOver(order))) continue;
        const isLast = order === known.at(-1);
        if (isLost(order, progress, party())) end(order, untold(order));
        else if (isOf(order, progress, party()) && (order.seen || (isLast && isNews(order))))
          end(order, outcomeOf(order, progress, labelOf));
        else if (!isLast) end(order, overtaken(order));
        else end(order, untold(order));
      }
    },

    gameGone(): void {
      lastProgress = {};
      doubted = [...doubted, ...open];
      for (const order of open) end(order, { text: GAME_GONE, kind: "warning" });
    },
  };
}

const untold = ({ isAccepted, seen }: OpenOrder): Told => ({
  text: isAccepted || seen ? NOT_TOLD : UNHEARD,
  kind: "warning",
});

const overtaken = (order: OpenOrder): Told =>
  order.isAccepted || order.seen ? { text: OVERTAKEN } : untold(order);

const isNamedIn = (text: string, name: string): boolean =>
  text.split(name).some((rest, at, parts) => {
    const before = parts[at - 1];
    return before !== undefined && !/[\p{L}\p{N}]$/u.test(before) && !/^[\p{L}\p{N}]/u.test(rest);
  });

/** Whom it names. Some mods say in words of their own who gets the items: that names nobody. */
function namesIn({ target_label, players }: SerialDeliveryProgress, known: readonly string[]): string[] {
  const rows = recordsOf(players).flatMap(({ name }) => textOf(name) || []);
  const text = [textOf(target_label), ...rows].join("\n");
  const named = known.filter((name) => name && isNamedIn(text, name));
  const whole = named.filter((name) => !named.some((other) => other !== name && isNamedIn(other, name)));
  return whole.length ? whole : rows;
}

function isForAnother(
  { receiver }: OpenOrder,
  progress: SerialDeliveryProgress,
  party: readonly string[],
): boolean {
  const names = namesIn(progress, [receiver, ...party]);
  return receiver !== "" && names.length > 0 && !names.includes(receiver);
}

/** The next delivery has begun when the game tells of others, or of less than before. */
function isContinued(
  before: SerialDeliveryProgress,
  now: SerialDeliveryProgress,
  party: readonly string[],
): boolean {
  const [earlier, later] = [before, now].map((progress) => namesIn(progress, party).join("\n"));
  const isForSame = !earlier || !later || earlier === later;
  return isForSame && (before.percent ?? 0) <= (now.percent ?? 100);
}

function isOf(order: OpenOrder, progress: SerialDeliveryProgress, party: readonly string[]): boolean {
  const { items, seen } = order;
  if (isForAnother(order, progress, party)) return false;
  const total = numberOf(recordsOf(progress.players)[0]?.total);
  if (total !== undefined && total !== items) return false;
  return !seen || isContinued(seen, progress, party);
}

/** Whoever goes to the menu, or leaves, ends a delivery: the game then says neither that it is complete nor why not. */
function isLost(
  { receiver }: OpenOrder,
  { complete, percent, players, last_error }: SerialDeliveryProgress,
  party: readonly string[],
): boolean {
  const isAway = receiver ? !party.some((name) => name.trim() === receiver) : !party.length;
  const isTold = complete === true || percent === 100 || recordsOf(players).length > 0 || textOf(last_error);
  return isAway && !isTold;
}

function outcomeOf(
  { items, receiver }: OpenOrder,
  { players, last_error, target_label }: SerialDeliveryProgress,
  labelOf: Labels["labelOf"],
): Told {
  const errors = recordsOf(players).map(
    ({ name, error }) => error && [name, error].filter(Boolean).join(": "),
  );
  const problem = errors.filter(Boolean).join("; ") || textOf(last_error);
  if (problem) return { text: `Delivery failed: ${annotateDeliveryFailureMessage(problem)}`, kind: "bad" };
  const names = recordsOf(players).flatMap(({ name }) => name || []);
  const called = names.length ? names : [receiver || textOf(target_label)];
  const whom = called.filter(Boolean).map(labelOf).join(", ");
  const arrived = items === 1 ? "The item has arrived" : `${items} items have arrived`;
  const text = whom ? `${arrived}: ${whom}.` : `${arrived}.`;
  return { text, kind: "ok" };
}
