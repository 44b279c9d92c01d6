import assert from "node:assert/strict";
import { join } from "node:path";
import { test } from "node:test";
import { setTimeout as sleep } from "node:timers/promises";
import { startPracticeGame } from "../../../practice/game.ts";
import { assertNoneAstray, moneyFor, oneOf, somebodyIn, unsettle } from "../../../test/crossing_commands.ts";
import { temporaryFolder } from "../../../test/temporary_folder.ts";
import { PATIENCE_MS } from "../../../test/until.ts";
import { STATUS_LAG_MS } from "../../shared/bridge.ts";
import { recordsOf } from "../../shared/loose_values.ts";
import { SEEN_MS, selectedTargetFromStatus } from "../../shared/player_value.ts";
import { type BridgeCallers, createBridgeCallers } from "./bridge_callers.ts";
import { createBridgeClient } from "./bridge_client.ts";
import type { RequestBridge } from "./bridge_requests.ts";
import { isNaming } from "./named_player.ts";

const COMMANDS = Number(process.env.COMMANDS ?? 1000);
const DELAYS = [0, 0, 0, 5, 25];

test("however commands cross, each reaches whom its sender saw, or nobody", async () => {
  const endpointFile = join(temporaryFolder(), "bridge-endpoint.json");
  const clock = { time: 0 };
  let game = await startPracticeGame({ ports: [0], endpointFile });
  let sent = 0;
  let reached = 0;
  let until = 0;
  const commandFor = (action: string, payload: object) => ({
    method: "POST",
    path: "/action",
    payload: { action, payload, timeout: 5 },
  });
  const namingOf = (target_player: string) => commandFor("set_target_player", { target_player });
  const gift = (player: string) => {
    sent++;
    return commandFor("give_currency", moneyFor(player));
  };

  const underWay = new Set<Promise<unknown>>();
  function follow<Answer>(answer: Promise<Answer>): Promise<Answer> {
    underWay.add(answer);
    return answer.finally(() => underWay.delete(answer));
  }

  /** Names its user's player anew when another one has come in between, as the page does. */
  async function page({ requestFromPage }: BridgeCallers): Promise<void> {
    let named = "";
    while (sent < until) {
      // It polls the status beside all that.
      void requestFromPage({ path: "/status" });
      const wish = named ? oneOf(["name", "give", "borrow"]) : "name";
      if (wish === "name") {
        const player = somebodyIn(game);
        const { data } = await requestFromPage(namingOf(player));
        named = data.ok === true ? player : "";
      } else if (wish === "borrow") {
        const friend = somebodyIn(game);
        await requestFromPage({ ...namingOf(friend), named: friend });
        await requestFromPage({ ...gift(friend), named: friend });
        await requestFromPage({ ...namingOf(""), named: "" });
      } else {
        const reply = await requestFromPage({ ...gift(named), named });
        if (reply.named !== undefined) await requestFromPage(namingOf(named));
      }
    }
  }

  /** On whichever way it asks, it shows whom it was told of last. */
  async function phone({ requestFromPhone }: BridgeCallers, ...ways: string[]): Promise<void> {
    const ask = async (asked: object) => (await requestFromPhone(asked, oneOf(ways))).data;
    // What it shows is from before this computer was started anew.
    for (let seen = somebodyIn(game); sent < until; ) {
      const wish = seen ? oneOf(["look", "name", "give", "give", "give", "give"]) : "look";
      if (wish === "look") seen = selectedTargetFromStatus(await ask({ method: "GET", path: "/status" }));
      else if (wish === "name") seen = selectedTargetFromStatus(await ask(namingOf(somebodyIn(game))));
      else {
        const { message } = await ask(gift(seen));
        // He tries again in a moment.
        if (String(message).startsWith("The game has not said yet")) {
          await Promise.all(underWay);
          clock.time += oneOf([50, STATUS_LAG_MS]);
        }
        const [, instead] = /^(.+) (?:is named now|has just been named)/.exec(String(message)) ?? [];
        const isNobody = message === "Choose a player first." || instead === "Nobody";
        if (!instead && !isNobody) continue;
        seen = isNobody ? "" : String(instead);
        // He reads it first, or taps on.
        clock.time += oneOf([50, SEEN_MS]);
      }
    }
  }

  /** What the game has told in the last moment of whom it names: a status may tell it once more. */
  let told: { selected_player: unknown; queue: unknown; at: number }[] = [];
  /** The road to the game, on which a naming may take its time, there and back. */
  function roadTo(request: RequestBridge): RequestBridge {
    return async (asked = {}, lastLook) => {
      if (isNaming(asked)) {
        await sleep(oneOf(DELAYS));
        const answer = await request(asked);
        await sleep(oneOf(DELAYS));
        return answer;
      }
      // On its way back, it grows old as well.
      const askedAt = clock.time;
      const answer = await request(asked, lastLook);
      const { players, selected_player, queue } = answer.data;
      if (!players) return answer;
      told = told.filter(({ at }) => clock.time < at + STATUS_LAG_MS);
      told.push({ selected_player, queue, at: askedAt });
      const shown = oneOf(told);
      // It is late, but never goes back.
      told = told.slice(told.indexOf(shown));
      const { at, ...late } = shown;
      const player = recordsOf(players).find(({ name }) => name === late.selected_player);
      if (player) Object.assign(answer.data, late, { selected_player_index: player.index });
      return answer;
    };
  }

  async function world(): Promise<void> {
    while (sent < until) {
      await unsettle(game);
      if (Math.random() > 0.05) continue;
      await game.stop();
      reached += assertNoneAstray(game);
      // No game is back so soon that it gets what was meant for the one before, or that its status could still tell of that.
      await Promise.all(underWay);
      clock.time += STATUS_LAG_MS;
      game = await startPracticeGame({ ports: [game.port], endpointFile });
    }
  }

  // The host is started anew ten times.
  for (until = COMMANDS / 10; until <= COMMANDS; until += COMMANDS / 10) {
    const { request } = createBridgeClient({ endpointFile, ports: [game.port], probeWaitMs: PATIENCE_MS });
    const callers = createBridgeCallers(roadTo(request), () => clock.time);
    const { requestFromPage, requestFromPhone, usesTools } = callers;
    usesTools("its tools", "one phone");
    const host: BridgeCallers = {
      ...callers,
      requestFromPage: (asked) => follow(requestFromPage(asked)),
      requestFromPhone: (asked, phone) => follow(requestFromPhone(asked, phone)),
    };
    const all = [page(host), phone(host, "one phone", "its tools"), phone(host, "another phone"), world()];
    await Promise.all(all).catch((error) => {
      // Without a game, the others would go on for ever.
      until = 0;
      throw error;
    });
  }
  await game.stop();
  assert.ok(reached + assertNoneAstray(game));
});
