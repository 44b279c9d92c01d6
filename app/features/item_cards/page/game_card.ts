import type { CardLayout } from "../shared/card_document.ts";
import type { CardCaptureResult, NativePreviewRecord, WantedImage } from "../shared/card_pictures.ts";
import { CardsRefused } from "../shared/cards_refused.ts";

export type GameCard = NativePreviewRecord & { image: CardCaptureResult };

/** The card that the game builds of an item. Where the host does not say why there is none, `otherwise` does. */
export async function gameCard(
  serial: string,
  layout: CardLayout,
  otherwise: string,
  wanted: WantedImage = true,
): Promise<GameCard> {
  const reply = await zorv.nativeItemPreview(serial, wanted, layout);
  if (!reply.ok) throw new (reply.isRefusal ? CardsRefused : Error)(reply.message || otherwise);
  const { image, ...card } = reply;
  if (!image) throw new Error(otherwise);
  return { ...card, image };
}
