/** The host reads and changes saves and items for this page. */

import type {
  DeliveryOrder,
  DeliveryStatus,
  DeliveryTarget,
  EditorAnswer,
  EditorApi,
  ItemData,
} from "../shared/editor_api.ts";

/** Another account may open the save. */
export class AccountNeeded extends Error {}

/** When those questions were asked that have no answer yet. */
const open = new Map<symbol, number>();

/** The player begins to wonder. */
const WONDER_MS = 4000;

export const isSilent = (): boolean => performance.now() - Math.min(...open.values()) > WONDER_MS;

/** Fails with the reason that the player reads. */
async function ask<Answer>(route: string, question?: unknown): Promise<Answer> {
  const id = Symbol(route);
  open.set(id, performance.now());
  const post = {
    method: "POST",
    headers: { "Content-Type": "application/json" },
    body: JSON.stringify(question),
  };
  const answer: EditorAnswer<Answer> = await fetch(route, question === undefined ? {} : post)
    .then((reply) => reply.json())
    .catch(() => {
      throw new Error("The editor does not answer. Your changes are still here: try it once more.");
    })
    .finally(() => open.delete(id));
  if (answer.success) return answer;
  throw new (answer.needs_account ? AccountNeeded : Error)(answer.error);
}

export const askEditor = <Command extends keyof EditorApi>(
  command: Command,
  asked: EditorApi[Command]["ask"],
): Promise<EditorApi[Command]["answer"]> => ask("/api.php", { command, ...asked });

/** All kinds of items, or the parts of one. */
export const readItemData = (kind = 0): Promise<ItemData> =>
  ask(`/LegitItems/nexus_data_proxy.php?kind=${kind}`);

export const chooseTarget = (target: DeliveryTarget): Promise<unknown> => ask("/zorv/target", { target });

export const deliveryStatus = (): Promise<DeliveryStatus> => ask("/zorv/status");

export const deliver = (order: DeliveryOrder): Promise<{ message: string }> => ask("/zorv/deliver", order);
