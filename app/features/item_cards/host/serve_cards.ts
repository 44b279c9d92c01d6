import type { OriginHandler } from "../../../desktop/private_origins.ts";
import { madeOnce } from "../../../shared/made_once.ts";
import type { CardFolders } from "./native_card_protocol.ts";

/** What answers for the card's document comes with the first card: the start does without. */
export function serveCards(folders: CardFolders): OriginHandler {
  const handler = madeOnce(async () => (await import("./native_card_protocol.ts")).serveNativeCards(folders));
  return async (url) => (await handler())(url);
}
