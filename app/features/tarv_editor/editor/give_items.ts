/** "Send to": the same choice wherever items can be given. */

import { html, render, type TemplateResult } from "lit-html";
import type { Told } from "../../../page/actions/answers.ts";
import { askPlayer } from "../../../page/actions/dialogs.ts";
import { createOrders, FIRST_LOOK_MS } from "../../../page/actions/orders.ts";
import { pollDelay } from "../../../page/game/poll_coordinator.ts";
import { sharedRun } from "../../../shared/shared_run.ts";
import type { DeliveryStatus, DeliveryTarget } from "../shared/editor_api.ts";
import { choice } from "./choice.ts";
import { itemOf, NOTHING_CHOSEN, nameOf } from "./known_items.ts";
import { redraw } from "./redraw.ts";
import { chooseTarget, deliver, deliveryStatus } from "./service.ts";
import { once, run, type StatusLine, tell } from "./status_line.ts";

const TARGETS: readonly { value: DeliveryTarget; text: string }[] = [
  { value: "local", text: "Me" },
  { value: "all", text: "Everyone in the lobby" },
  { value: "nonhost", text: "Guests only" },
];

export const game: Pick<DeliveryStatus, "players" | "guests"> = { players: [], guests: [] };

const labelOf = (name: string): string =>
  game.players.includes(name) && !game.guests.includes(name) ? "Me" : name;

/** The page has one of its own: the host's is also the phones'. */
const CHOSEN = "zorvEditorTarget";
let target = TARGETS.find(({ value }) => value === sessionStorage.getItem(CHOSEN))?.value ?? "local";

const NO_GUESTS = "There are no guests.";
const NOT_RUNNING = "The game is not running.";

const orders = createOrders({ labelOf, spokenLabel: labelOf, party: () => game.players });

async function readStatus(): Promise<DeliveryStatus> {
  const askedAt = performance.now();
  const status = await deliveryStatus();
  const { connected, running, players, guests } = status;
  // While it loads a map, its party is still there.
  if (connected || !running) Object.assign(game, { players, guests });
  if (connected) orders.read(status, askedAt);
  else orders.gameGone();
  redraw();
  return status;
}

/** The game may be started and left at any time. */
export const lookForGame = (): Promise<unknown> => readStatus().catch(() => {});

async function sendTo(chosen: DeliveryTarget): Promise<void> {
  target = chosen;
  sessionStorage.setItem(CHOSEN, chosen);
  redraw();
  // For the phone, which finds it there.
  await chooseTarget(chosen).catch(() => {});
}

const followOrders = sharedRun(async () => {
  for (let pauseMs = FIRST_LOOK_MS; orders.areAwaited(); pauseMs = pollDelay({ active: orders.areOpen() })) {
    await new Promise((resolve) => setTimeout(resolve, pauseMs));
    await lookForGame();
  }
});

/** Others get nothing that the player has not read of. */
async function isMeant(codes: readonly string[], target: DeliveryTarget): Promise<boolean> {
  const { connected, running, guests } = await readStatus();
  if (target === "local") return true;
  // It may hear the order all the same, once it has loaded its map.
  if (!connected) throw new Error(running ? "The game has not answered. Try again." : NOT_RUNNING);
  if (target === "nonhost" && !guests.length) throw new Error(NO_GUESTS);
  const [first = "", ...more] = codes;
  const what = more.length ? `${codes.length} items` : `"${nameOf(itemOf(first))}"`;
  const whom = target === "all" ? "all players" : "other players";
  const own = target === "all" ? html`<span>Me</span>${guests.length ? ", " : ""}` : "";
  const names = document.createElement("p");
  render(html`${own}<span data-i18n-skip>${guests.join(", ")}</span>`, names);
  const text = `Deliver ${what} to ${whom}?`;
  return Boolean(await askPlayer({ title: "Delivery", text, more: names, confirm: "Send items" }));
}

/** `codesNow` is asked once all that the player has entered is in the items. Whom he chooses meanwhile gets others. */
const give = (codesNow: () => readonly string[], line: StatusLine, target: DeliveryTarget): Promise<void> =>
  run(line, "Sending…", async () => {
    const codes = codesNow();
    if (!codes.length) throw new Error(NOTHING_CHOSEN);
    if (!(await isMeant(codes, target))) return tell(line, "");
    const before = orders.told();
    const { message } = await deliver({ codes, target });
    tell(line, message || "Delivery accepted.");
    const answer = { tell: ({ text, kind }: Told) => tell(line, text, kind) };
    orders.follow({ answer, items: codes.length, isAccepted: true, receiver: "", before });
    void followOrders();
  });

const bold = (name: string, at: number) =>
  html`${at ? ", " : ""}${name === "Me" ? html`<b>me</b>` : html`<b data-i18n-skip>${name}</b>`}`;

/** Right above the button. */
function drawWhom(items: number): TemplateResult {
  const { players, guests } = game;
  const names = [...(target === "nonhost" ? [] : ["Me"]), ...(target === "local" ? [] : guests)];
  if (!players.length) return html`<p class="whom warning"><span>${NOT_RUNNING}</span></p>`;
  if (!names.length) return html`<p class="whom warning"><span>${NO_GUESTS}</span></p>`;
  const what = items === 1 ? "A copy goes to" : `${items} copies go to`;
  return html`<p class="whom"><span><span>${what}</span> ${names.map(bold)}</span></p>`;
}

/** `codesOf` is called at the click, for the items that are meant then; `items` says how many they are. */
export function giveControls(
  codesOf: () => () => readonly string[],
  line: StatusLine,
  items: number,
  isMain = false,
): TemplateResult {
  return html`
    <label class="field">Send to
      ${choice({ options: TARGETS, chosen: target, isUi: true, choose: sendTo })}
    </label>
    ${drawWhom(items)}
    <button class=${isMain ? "primary" : ""} ?disabled=${line.isBusy}
      @click=${once(() => give(codesOf(), line, target))}>Send</button>`;
}
