/** Gives items to players of the game, for a page that has no other way to it. */

import { setTimeout as delay } from "node:timers/promises";
import type { BridgeClient } from "../../../host/bridge/bridge_client.ts";
import type { ActionRequest, BridgeStatus } from "../../../shared/bridge.ts";
import { recordsOf, textOf } from "../../../shared/loose_values.ts";
import { sharedRun } from "../../../shared/shared_run.ts";
import type { DeliveryOrder, DeliveryStatus, DeliveryTarget } from "../shared/editor_api.ts";

/**
 * A command for one player would need the game to name him first. The application's page does that all the time, for
 * commands of its own, and the two would get into each other's way.
 */
const ACTIONS: Readonly<Record<DeliveryTarget, string>> = {
  all: "give_serial_all",
  local: "give_serial_local",
  nonhost: "give_serial_nonhost",
};

/** The game takes an order at once, and works through it by itself. */
const ORDER_MS = 2500;
/** One that has no map to load tells its status at once. */
const LOOK_MS = 4000;
const SILENCE: { ok: boolean; data: Partial<BridgeStatus> } = { ok: false, data: {} };
const LEVEL = 70;

const UNANSWERED =
  "The game has not answered yet. The items may be on their way: look into the backpack before you send them again.";

/** The application asks for it once, and from then on the game wants none. */
const PASSWORD = "So many items need a password. Send them once from your saved items, which ask for it.";

const namesOf = (players: readonly Record<string, unknown>[]): string[] =>
  players.flatMap(({ name }) => textOf(name) || []);

interface Game extends Pick<BridgeClient, "request"> {
  isGameRunning(): Promise<boolean>;
}

export function createDelivery({ request, isGameRunning }: Game) {
  return {
    /** Also while nobody can tell: a game that runs and says nothing may be loading the player's character. */
    isPlaying: sharedRun(async (isSilent = false): Promise<boolean> => {
      const look = () => Promise.race([request({ path: "/status" }), delay(LOOK_MS, SILENCE)]);
      const { ok, data } = isSilent ? SILENCE : await look();
      return ok ? recordsOf(data.players).length > 0 : isGameRunning();
    }),

    async status(): Promise<Omit<DeliveryStatus, "target">> {
      const { ok, data } = await request({ path: "/status" });
      const { serial_delivery, queue, host_player_index }: Partial<BridgeStatus> = data;
      const players = recordsOf(data.players);
      // Where the game does not say who it is, the first one is.
      const own = Number(host_player_index ?? players[0]?.index);
      const guests = players.filter(({ index }) => Number(index) !== own);
      return {
        connected: ok,
        running: ok || (await isGameRunning()),
        players: namesOf(players),
        guests: namesOf(guests),
        ...(serial_delivery && { serial_delivery }),
        ...(queue && { queue }),
      };
    },

    /** What the game says; fails with the reason when it gives nothing. */
    async give({ codes, target }: DeliveryOrder): Promise<string> {
      const command: ActionRequest = {
        action: ACTIONS[target],
        payload: {
          serial_text: codes.join("\n"),
          serial_override_level: false,
          serial_level: LEVEL,
          code_delivery_level: LEVEL,
        },
        timeout: Math.ceil(ORDER_MS / 1000),
      };
      const reply = await request({
        method: "POST",
        path: "/action",
        payload: command,
        timeoutMs: ORDER_MS,
      });
      if (reply.unanswered) throw new Error(UNANSWERED);
      if (!reply.status) throw new Error("The game is not running.");
      const { ok, message, error, password_required } = reply.data;
      if (password_required) throw new Error(PASSWORD);
      if (reply.ok && ok !== false) return textOf(message);
      throw new Error(textOf(message, error) || "The game gave no reason.");
    },
  };
}
