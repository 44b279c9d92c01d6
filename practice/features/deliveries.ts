import { serialDeliveryRows } from "../../app/features/delivery/shared/delivery_rows.ts";
import type { InventoryEntry } from "../../app/features/inventory/shared/inventory.ts";
import type { Action, Feature } from "../feature.ts";
import { type BackpackState, putInBackpack } from "./backpacks.ts";
import { itemOf } from "./items.ts";
import { endOf, type Job, progressOf } from "./job.ts";
import { playersIn } from "./party.ts";

/** A long delivery hands out more items at once, so that nobody waits for minutes. */
const MOST_STEPS = 20;

interface Receiver {
  name: string;
  /** How many of the items he has by now. */
  submitted: number;
  /** Why he gets no more; empty while all is well. */
  error: string;
}

interface Delivery extends Job {
  receivers: Receiver[];
  items: InventoryEntry[];
  /** How many items a step hands to each receiver. */
  batch: number;
}

const start = () => ({
  /** One after the other; the last one stays, for its outcome. */
  deliveries: [] as Delivery[],
});

type State = BackpackState & ReturnType<typeof start>;

const isUnfinished = ({ receivers, items }: Delivery): boolean =>
  receivers.some(({ submitted, error }) => submitted < items.length && !error);

const give =
  (scope: string): Action<State> =>
  (state, { serial_text, serial_override_level, serial_level }, now) => {
    const level = serial_override_level === true ? Number(serial_level) : undefined;
    if (level !== undefined && !(level >= 1)) throw new Error("The items need a level from 1.");
    const rows = serialDeliveryRows(String(serial_text ?? ""));
    const wrong = rows.find((row) => !/^`?@U|\|/.test(row));
    if (wrong) throw new Error(`"${wrong}" is no item code.`);
    const items = rows.map((row) => itemOf(row, level));
    if (!items.length) throw new Error("There is no item to deliver.");
    const names = playersIn(state, scope).map(({ name }) => name);
    const unfinished = state.deliveries.filter(isUnfinished);
    const startsAt = Math.max(now, ...unfinished.map(endOf));
    const batch = Math.ceil(items.length / MOST_STEPS);
    const steps = Math.ceil(items.length / batch);
    const receivers = names.map((name) => ({ name, submitted: 0, error: "" }));
    state.deliveries = [...unfinished, { steps, startsAt, receivers, items, batch }];
    return { message: `Delivering ${items.length} item(s) to ${names.join(", ")}.` };
  };

export const deliveries = {
  start,

  catchUp(state, now) {
    for (const delivery of state.deliveries) {
      const { receivers, items, batch } = delivery;
      const due = progressOf(delivery, now).done * batch;
      for (const receiver of receivers) {
        const arriving = items.slice(receiver.submitted, due);
        if (!arriving.length || receiver.error) continue;
        if (state.players.some(({ name }) => name === receiver.name)) {
          putInBackpack(state, receiver.name, arriving);
          receiver.submitted += arriving.length;
        } else receiver.error = `${receiver.name} left the party.`;
      }
    }
  },

  status({ deliveries }) {
    const delivery = deliveries.find(isUnfinished) ?? deliveries.at(-1);
    if (!delivery) return { serial_delivery: { active: false } };
    const { steps, receivers, items, batch } = delivery;
    const active = isUnfinished(delivery);
    const total = items.length;
    const landed = Math.max(...receivers.map(({ submitted }) => submitted));
    const errors = receivers.flatMap(({ error }) => error || []);
    const arrived = receivers.reduce((sum, { submitted }) => sum + submitted, 0);
    const delivered = landed === total ? [`Delivered ${arrived} item(s).`] : [];
    return {
      serial_delivery: {
        active,
        complete: !active,
        method: "direct",
        message: active ? `Delivering item ${landed + 1} of ${total}.` : [...delivered, ...errors].join(" "),
        last_error: errors.at(-1) ?? "",
        percent: Math.round((landed / total) * 100),
        total_chunks: steps,
        current_chunk: Math.min(Math.ceil(landed / batch) + 1, steps),
        current_chunk_serials: Math.min(batch, total - landed),
        total_serials: total * receivers.length,
        target_label: receivers.map(({ name }) => name).join(", "),
        players: receivers.map((receiver) => ({ ...receiver, total, done: receiver.submitted === total })),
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
