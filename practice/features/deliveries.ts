import { serialDeliveryRows } from "../../app/features/delivery/shared/delivery_rows.ts";
import type { InventoryEntry } from "../../app/features/inventory/shared/inventory.ts";
import type { Action, Feature } from "../feature.ts";
import { type BackpackState, putInBackpack } from "./backpacks.ts";
import { itemOf } from "./items.ts";
import { endOf, type Job, progressOf } from "./job.ts";
import { playersIn } from "./party.ts";

/** A long delivery hands out more items at once, so that nobody waits for minutes. */
const MOST_STEPS = 20;

interface Delivery extends Job {
  players: string[];
  items: InventoryEntry[];
  /** How many items a step hands to each player. */
  batch: number;
  /** How many of the items every player has by now. */
  landed: number;
}

const start = () => ({
  /** One after the other; the last one stays, for its outcome. */
  deliveries: [] as Delivery[],
});

type State = BackpackState & ReturnType<typeof start>;

const give =
  (scope: string): Action<State> =>
  (state, { serial_text, serial_override_level, serial_level }, now) => {
    const level = serial_override_level === true ? Number(serial_level) : undefined;
    if (level !== undefined && !(level >= 1)) throw new Error("The items need a level from 1.");
    const items = serialDeliveryRows(String(serial_text ?? "")).map((row) => itemOf(row, level));
    if (!items.length) throw new Error("There is no item to deliver.");
    const players = playersIn(state, scope).map(({ name }) => name);
    const unfinished = state.deliveries.filter((delivery) => endOf(delivery) > now);
    const startsAt = Math.max(now, ...unfinished.map(endOf));
    const batch = Math.ceil(items.length / MOST_STEPS);
    const steps = Math.ceil(items.length / batch);
    state.deliveries = [...unfinished, { steps, startsAt, players, items, batch, landed: 0 }];
    return { message: `Delivering ${items.length} item(s) to ${players.join(", ")}.` };
  };

export const deliveries = {
  start,

  catchUp(state, now) {
    for (const delivery of state.deliveries) {
      const { items, players, batch, landed } = delivery;
      delivery.landed = Math.min(progressOf(delivery, now).done * batch, items.length);
      const arrived = items.slice(landed, delivery.landed);
      for (const name of players) if (arrived.length) putInBackpack(state, name, arrived);
    }
  },

  status({ deliveries }, now) {
    const delivery = deliveries.find((each) => endOf(each) > now) ?? deliveries.at(-1);
    if (!delivery) return { serial_delivery: { active: false } };
    const { steps, players, items, batch, landed } = delivery;
    const { done, percent, active } = progressOf(delivery, now);
    const total = items.length;
    return {
      serial_delivery: {
        active,
        complete: !active,
        method: "direct",
        message: active ? `Delivering item ${landed + 1} of ${total}.` : `Delivered ${total} item(s).`,
        percent,
        total_chunks: steps,
        current_chunk: Math.min(done + 1, steps),
        current_chunk_serials: Math.min(batch, total - landed),
        total_serials: total * players.length,
        target_label: players.join(", "),
        players: players.map((name) => ({ name, total, submitted: landed, done: !active })),
      },
    };
  },

  actions: {
    give_serial_local: give("local"),
    give_serial_selected: give("selected"),
    give_serial_all: give("all"),
    give_serial_nonhost: give("nonhost"),
  },
} satisfies Feature<State>;
