/** The other side of `createCardResolver`: a program of its own, which reads the game's data once. */

import { parentPort, workerData } from "node:worker_threads";
import type { ResolvedCards } from "./card_resolver.ts";
import { loadResolver } from "./resolver.ts";

const { resolveFromHuman, stats } = loadResolver({ sourceRoot: workerData });

parentPort?.on("message", (texts: string[]) => {
  const answer: ResolvedCards = { cards: texts.map((text) => resolveFromHuman(text)), stats };
  parentPort?.postMessage(answer);
});
