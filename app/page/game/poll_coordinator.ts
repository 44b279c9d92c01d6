/** How often the game's status is read, and how a changed part of it is told from an unchanged one. */

import type { SerialDeliveryProgress } from "../../shared/bridge.ts";

/** In milliseconds. */
const DEFAULT_DELAYS = Object.freeze({
  /** The user waits for a job in the game. */
  active: 1250,
  idle: 4000,
  /** Nobody sees the window. */
  hidden: 8000,
});

type Delays = Record<keyof typeof DEFAULT_DELAYS, number>;

export function pollDelay({ hidden = false, active = false } = {}, delays: Partial<Delays> = DEFAULT_DELAYS) {
  const pace = hidden ? "hidden" : active ? "active" : "idle";
  const delay = Number(delays[pace]);
  return delay > 0 ? delay : DEFAULT_DELAYS[pace];
}

/** Countdowns and counters within a package change with every status; they alone are no news. */
export function serialDeliveryFingerprint(progress?: SerialDeliveryProgress | null): string {
  const sent = progress ?? {};
  return stableFingerprint({
    active: Boolean(sent.active),
    complete: Boolean(sent.complete),
    current: sent.current ?? sent.delivered,
    total: sent.total,
    failed: sent.failed,
    message: sent.message || sent.status || "",
    players: sent.players ?? [],
    stage: sent.stage ?? "",
    last_error: sent.last_error ?? "",
  });
}

/** The same text for the same data, in whatever order its members were set. */
export const stableFingerprint = (value: unknown): string => JSON.stringify(inOrder(value, [])) ?? "";

/** Sorting a copy and writing it in one go takes half the time of sorting while JSON is written. */
function inOrder(value: unknown, above: readonly object[]): unknown {
  if (typeof value !== "object" || value === null) return value;
  if (above.includes(value)) return "[Circular]";
  const path = [...above, value];
  if (Array.isArray(value)) return value.map((item) => inOrder(item, path));
  const members = value as Record<string, unknown>;
  const copy: Record<string, unknown> = {};
  for (const name of Object.keys(members).sort()) copy[name] = inOrder(members[name], path);
  return copy;
}

export const ZorvPollCoordinator = {
  DEFAULT_DELAYS,
  pollDelay,
  serialDeliveryFingerprint,
  stableFingerprint,
};
