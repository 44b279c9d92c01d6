import { randomBytes } from "node:crypto";
import {
  NATIVE_CARD_SCHEMA,
  type NativeCardWidget,
} from "../../app/features/item_cards/shared/card_pictures.ts";
import type { Feature } from "../feature.ts";
import { widgetOf } from "./item_widget.ts";

const start = () => ({
  card_export: {
    session: randomBytes(16).toString("hex"),
    /** Why the game builds no new card, such as "New game cards require a solo session"; empty when it does. */
    refusal: "",
    /** What the cards say besides, such as more effects than they have room for. */
    more: {} as NativeCardWidget,
  },
});

type State = ReturnType<typeof start>;

export const nativeCards = {
  start,

  actions: {
    native_card_preview_status: ({ card_export: { session } }) => ({
      message: "Game cards are ready.",
      enabled: true,
      schema: NATIVE_CARD_SCHEMA,
      session,
    }),

    native_card_preview({ card_export: { session, refusal, more } }, { serial }) {
      if (refusal) throw new Error(refusal);
      const widget = widgetOf(String(serial));
      if (!widget) throw new Error("The game can't build an item of this code.");
      return {
        message: "Card built.",
        schema: NATIVE_CARD_SCHEMA,
        session,
        serial,
        widget: { ...widget, ...more },
      };
    },
  },
} satisfies Feature<State>;
