import type { Action, Feature } from "../state.ts";
import { endOf, type Job, progressOf } from "./job.ts";
import { playersIn } from "./party.ts";

export const startDeliveries = () => ({
  /** One after the other; the last one stays, for its outcome. A step hands one item to each player. */
  deliveries: [] as (Job & { players: string[] })[],
});

const give =
  (scope: string): Action =>
  (state, { serial_text }, now) => {
    const items = String(serial_text ?? "").match(/^.*\S.*$/gm);
    if (!items) throw new Error("There is no item to deliver.");
    const players = playersIn(state, scope).map(({ name }) => name);
    const unfinished = state.deliveries.filter((delivery) => endOf(delivery) > now);
    const startsAt = Math.max(now, ...unfinished.map(endOf));
    state.deliveries = [...unfinished, { steps: items.length, startsAt, players }];
    return { message: `Delivering ${items.length} item(s) to ${players.join(", ")}.` };
  };

export const deliveries: Feature = {
  status({ deliveries }, now) {
    const delivery = deliveries.find((each) => endOf(each) > now) ?? deliveries.at(-1);
    if (!delivery) return { serial_delivery: { active: false } };
    const { steps, players } = delivery;
    const { done, percent, active } = progressOf(delivery, now);
    return {
      serial_delivery: {
        active,
        complete: !active,
        method: "direct",
        message: active ? `Delivering item ${done + 1} of ${steps}.` : `Delivered ${steps} item(s).`,
        percent,
        total_chunks: steps,
        current_chunk: Math.min(done + 1, steps),
        total_serials: steps * players.length,
        target_label: players.join(", "),
        players: players.map((name) => ({ name, total: steps, submitted: done, done: !active })),
      },
    };
  },

  actions: {
    give_serial_local: give("local"),
    give_serial_selected: give("selected"),
    give_serial_all: give("all"),
    give_serial_nonhost: give("nonhost"),
  },
};
