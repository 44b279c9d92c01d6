import type { OriginHandler } from "../../../desktop/private_origins.ts";
import type { CardFolders } from "./native_card_protocol.ts";

/** What answers for the card's document comes with the first card: the start does without. */
export function serveCards(folders: CardFolders): OriginHandler {
  let handler: Promise<OriginHandler> | undefined;
  return async (url) => {
    handler ??= import("./native_card_protocol.ts").then(({ serveNativeCards }) => serveNativeCards(folders));
    return (await handler)(url);
  };
}
