/** The other side of `createItemResolver`: a program of its own, which reads the game's data once. */

import { parentPort, workerData } from "node:worker_threads";
import type { ItemData } from "../shared/item_kinds.ts";
import type { ResolvedCards, ResolverQuestion } from "./item_resolver.ts";
import { itemKinds, partsOfKind } from "./names/item_kinds.ts";
import { loadResolver } from "./resolver.ts";

const { ctx, resolveFromHuman, stats } = loadResolver({ sourceRoot: workerData });

function answer(question: ResolverQuestion): ResolvedCards | ItemData {
  if ("texts" in question) return { cards: question.texts.map((text) => resolveFromHuman(text)), stats };
  const { kind } = question;
  return kind
    ? { kinds: [], parts: partsOfKind(kind, ctx.typeIdIndex, ctx.perkByPart) }
    : { kinds: itemKinds(ctx.typeIdIndex), parts: [] };
}

parentPort?.on("message", (question) => parentPort?.postMessage(answer(question)));
