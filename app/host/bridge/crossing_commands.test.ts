import assert from "node:assert/strict";
import { join } from "node:path";
import { test } from "node:test";
import { startPracticeGame } from "../../../practice/game.ts";
import { assertNoneAstray, moneyFor, oneOf, somebodyIn, unsettle } from "../../../test/crossing_commands.ts";
import { temporaryFolder } from "../../../test/temporary_folder.ts";
import { PATIENCE_MS } from "../../../test/until.ts";
import { SEEN_MS, selectedTargetFromStatus } from "../../shared/player_value.ts";
import { type BridgeCallers, createBridgeCallers } from "./bridge_callers.ts";
import { createBridgeClient } from "./bridge_client.ts";

const COMMANDS = Number(process.env.COMMANDS ?? 2000);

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

  /** Names its user's player anew when another one has come in between, as the page does. */
  async function page({ requestFromPage }: BridgeCallers): Promise<void> {
    let named = "";
    while (sent < until) {
      if (!named || Math.random() < 0.3) {
        const player = somebodyIn(game);
        const { data } = await requestFromPage(namingOf(player));
        named = data.ok === true ? player : "";
      } else {
        const reply = await requestFromPage({ ...gift(named), named });
        if (reply.named !== undefined) await requestFromPage(namingOf(named));
      }
    }
  }

  async function phone({ requestFromPhone }: BridgeCallers, address: string): Promise<void> {
    const ask = async (asked: object) => (await requestFromPhone(asked, address)).data;
    // What it shows is from before this computer was started anew.
    for (let seen = somebodyIn(game); sent < until; ) {
      const wish = seen ? oneOf(["look", "name", "give", "give", "give", "give"]) : "look";
      if (wish === "look") seen = selectedTargetFromStatus(await ask({ method: "GET", path: "/status" }));
      else if (wish === "name") seen = selectedTargetFromStatus(await ask(namingOf(somebodyIn(game))));
      else {
        const { message } = await ask(gift(seen));
        const [, instead] = /^(.+) (?:is named now|has just been named)/.exec(String(message)) ?? [];
        const isNobody = message === "Choose a player first." || instead === "Nobody";
        if (!instead && !isNobody) continue;
        seen = isNobody ? "" : String(instead);
        // He reads it first.
        clock.time += SEEN_MS;
      }
    }
  }

  async function world(): Promise<void> {
    while (sent < until) {
      await unsettle(game);
      if (Math.random() > 0.05) continue;
      await game.stop();
      reached += assertNoneAstray(game);
      game = await startPracticeGame({ ports: [game.port], endpointFile });
    }
  }

  // The host is started anew ten times.
  for (until = COMMANDS / 10; until <= COMMANDS; until += COMMANDS / 10) {
    const { request } = createBridgeClient({ endpointFile, ports: [game.port], probeWaitMs: PATIENCE_MS });
    const host = createBridgeCallers(request, () => clock.time);
    await Promise.all([page(host), phone(host, "one phone"), phone(host, "another phone"), world()]);
  }
  await game.stop();
  assert.ok(reached + assertNoneAstray(game));
});
