/** The named player goes to any other one: a button for each who is there, with his name. */

import { html, render } from "lit-html";
import { repeat } from "lit-html/directives/repeat.js";
import { onPress, pressCommand } from "../../../page/actions/action_buttons.ts";
import type { Route } from "../../../page/actions/command.ts";
import { elementGroup } from "../../../page/elements.ts";
import { originalText } from "../../../page/language/page_translator.ts";
import type { RosterPlayer } from "../../../shared/bridge.ts";
import {
  ME,
  memberOf,
  namesReached,
  partyState,
  playerLabel,
  slotsNow,
  toNamedPlayerIfAny,
} from "../../party/page/index.ts";

const { movementTeleportSlots } = elementGroup({ movementTeleportSlots: "div" });

/** Sentences that speak of the selected player name him, once he is chosen. */
function nameSelected(): () => void {
  const sentences = Array.from(
    document.querySelectorAll("[data-names-selected]"),
    (line) => [line, originalText(line)] as const,
  );
  return () => {
    const [name] = namesReached("selected");
    for (const [line, words] of sentences) {
      const text = name && name !== ME ? words.replace("the selected player", name) : words;
      if (originalText(line) !== text) line.textContent = text;
    }
  };
}

/** Whoever has the focus on one keeps it, however many come before it. */
function draw(): void {
  const labelOf = (player: RosterPlayer) => playerLabel(player, partyState);
  const buttons = repeat(partyState.players, labelOf, (player) => {
    const label = labelOf(player);
    // In one: "me" takes another form after "to".
    const text =
      label === ME ? html`<span>To Me</span>` : html`<span>To</span> <span data-i18n-skip>${label}</span>`;
    return html`<button data-movement-teleport-slot=${player.index}>${text}</button>`;
  });
  render(buttons, movementTeleportSlots);
}

/** People change slots: by the turn of the command, another one may stand there. */
const toSlotOf = (slot: string): Route => {
  const member = memberOf(slot);
  const route = toNamedPlayerIfAny.atClick();
  return (command) =>
    route({
      ...command,
      async payload() {
        const [now] = await slotsNow([member]);
        return { slot: now };
      },
    });
};

export function wireTeleportButtons(): void {
  onPress("[data-movement-teleport-slot]", (button) =>
    pressCommand(button, {
      action: "movement_teleport_to_slot",
      route: toSlotOf(button.dataset.movementTeleportSlot ?? ""),
    }),
  );
  for (const redraw of [draw, nameSelected()]) {
    window.addEventListener("zorv-targets-changed", redraw);
    redraw();
  }
}
