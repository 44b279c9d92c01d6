import { after } from "node:test";
import { type PracticeGame, startPracticeGame } from "../practice/game.ts";
import { newHome, startApplication } from "./application.ts";
import { pastWelcome, says } from "./page_steps.ts";

let game: PracticeGame | undefined;
after(() => game?.stop());

/** A new user who is playing: the application is open, past its welcome, and has found the game with this party. */
export async function startSession(party = ["Alice", "Bob", "Cara", "Dan"], now = Date.now) {
  const home = await newHome();
  game = await startPracticeGame({ endpointFile: home.endpointFile, party, now });
  const { page } = await startApplication(home);
  await pastWelcome(page);
  await says(page, "#liveSummary", `${party.length} players`);
  return { page, game };
}
