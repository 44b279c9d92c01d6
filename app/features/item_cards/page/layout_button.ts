/** An item may have more to say than the game's card holds. Then it is drawn longer, or else as the game has it. */

import { whileDisabled } from "../../../page/controls/buttons.ts";
import { messageOf } from "../../../shared/errors.ts";
import { cardButton } from "./card_button.ts";
import { OTHER_LAYOUT } from "./card_texts.ts";
import { type GameCard, gameCard } from "./game_card.ts";
import { loadCard } from "./load_picture.ts";
import { nameOf, place, type ShownCard, tellCaption, whileFresh } from "./shown_card.ts";

const BUTTONS = { expanded: "Compact layout", compact: "Expanded layout" };

export function addLayoutButton(card: ShownCard, shown: GameCard, expanded: HTMLImageElement): void {
  const pictures: Partial<Record<keyof typeof BUTTONS, HTMLImageElement>> = { expanded };
  let layout: keyof typeof BUTTONS = "expanded";

  async function change(): Promise<void> {
    const next = layout === "expanded" ? "compact" : "expanded";
    pictures[next] ??= await whileFresh(card, compactPicture(card, shown));
    place(card, pictures[next]);
    layout = next;
    button.textContent = BUTTONS[layout];
    tellCaption(card, { ...shown, image: { ...shown.image, layout } });
  }

  const button = cardButton(BUTTONS[layout], () =>
    whileDisabled([button], change).catch((error) => {
      card.caption.textContent = messageOf(error);
    }),
  );
  button.classList.add("item-card-layout-button");
  button.title = OTHER_LAYOUT;
  card.host.append(button);
}

async function compactPicture(card: ShownCard, { serial, session, widget }: GameCard) {
  const compact = await gameCard(serial, "compact", "Compact layout unavailable");
  // The game may have been started anew: then it is another card.
  if (compact.serial !== serial || compact.session !== session) {
    throw new Error("Card session changed. Reopen the card to switch layouts.");
  }
  return loadCard(compact, nameOf(card, widget.Name));
}
