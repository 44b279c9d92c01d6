/** "Send to": the same choice wherever items can be given. */

import { html, type TemplateResult } from "lit-html";
import type { DeliveryStatus, DeliveryTarget } from "../shared/editor_api.ts";
import { choice } from "./choice.ts";
import { redraw } from "./redraw.ts";
import { chooseTarget, deliver, deliveryStatus } from "./service.ts";
import { run, type StatusLine, tell } from "./status_line.ts";

const TARGETS: readonly { value: DeliveryTarget; text: string }[] = [
  { value: "all", text: "Everyone in the lobby" },
  { value: "local", text: "Me" },
  { value: "nonhost", text: "Guests only" },
];

export const game: DeliveryStatus = { connected: false, players: [], target: "all" };

/** The game may be started and left at any time. */
export async function lookForGame(): Promise<void> {
  Object.assign(game, await deliveryStatus().catch(() => {}));
  redraw();
}

async function sendTo(target: DeliveryTarget): Promise<void> {
  game.target = target;
  redraw();
  // For the next time; each delivery says by itself whom it is for.
  await chooseTarget(target).catch(() => {});
}

const give = (codes: readonly string[], line: StatusLine): Promise<void> =>
  run(line, "Sending…", async () => {
    const { message } = await deliver({ codes, target: game.target });
    tell(line, message || "Delivery accepted.", "ok");
  });

export function giveControls(codes: readonly string[], line: StatusLine, isMain = false): TemplateResult {
  // Whoever clicks twice wants the items once.
  const send = ({ detail }: MouseEvent) => detail < 2 && give(codes, line);
  return html`
    <label class="field">Send to
      ${choice({ options: TARGETS, chosen: game.target, isUi: true, choose: sendTo })}
    </label>
    <button class=${isMain ? "primary" : ""} ?disabled=${line.isBusy || !codes.length} @click=${send}>Send</button>`;
}
