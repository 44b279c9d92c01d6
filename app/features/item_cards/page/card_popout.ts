/** The panel in which a player looks at his card: what it holds, what its controls do, and where it goes. */

import { html, nothing, render } from "lit-html";
import { guard } from "lit-html/directives/guard.js";
import { whileDisabled } from "../../../page/controls/buttons.ts";
import { setLine } from "../../../page/controls/lines.ts";
import { originalText } from "../../../page/language/page_translator.ts";
import { messageOf } from "../../../shared/errors.ts";
import { recordOf, textOf } from "../../../shared/loose_values.ts";
import { OTHER_LAYOUT } from "./shown_card.ts";

export interface PreviewedCard {
  host: HTMLElement;
  /** What the host shows: drawn anew, it is still the same card. */
  entry: unknown;
  /** Makes the large card from the picture that the host has by now, or else without one. */
  enlarged(picture: Element | null): HTMLElement;
}

/** One that stays has controls. */
export interface PopoutControls {
  close(): void;
}

const PICTURE = "itemCardPreviewPicture";

export function createPopout(controls?: PopoutControls): HTMLElement {
  const panel = document.createElement("div");
  panel.className = "item-card-preview";
  // In front of everything, whatever else is open.
  panel.popover = "manual";
  panel.role = controls ? "dialog" : "tooltip";
  panel.dataset.previewMode = controls ? "pinned" : "hover";
  // Said by the picture, its name is not taken for a text of the page.
  panel.setAttribute("aria-labelledby", PICTURE);
  return panel;
}

const part = (host: HTMLElement, classes: string) => host.querySelector<HTMLElement>(`:scope > ${classes}`);

/** Again after each change of the card: what is the same stays. */
export function drawPopout(panel: HTMLElement, card: PreviewedCard, controls?: PopoutControls): void {
  const picture = part(card.host, ":is(img, iframe)");
  const shown = guard([picture], () => Object.assign(card.enlarged(picture), { id: PICTURE }));
  render(
    controls
      ? html`${toolbar(panel, card, picture, controls)}
          <div class="item-card-preview-area" tabindex="0" role="group" aria-label="Full card; scroll to read">${shown}</div>
          <div class="row">${captionOf(card)}${layoutButtonOf(card)}</div>`
      : html`<div class="item-card-preview-area">${shown}</div>
          ${captionOf(card)}
          <p class="quiet">Preview · Click View card to keep open, scroll or zoom</p>`,
    panel,
  );
}

/** A list has room for the picture alone. */
function captionOf({ host }: PreviewedCard) {
  const caption = part(host, ".item-card-caption");
  const code = part(host, "code")?.textContent;
  const texts = Array.from(caption?.childNodes ?? [], originalText);
  if (!texts.length && !code) return nothing;
  const note = caption?.getAttributeNode("title");
  return html`<p class="quiet" title=${note ? originalText(note) : nothing} ?data-i18n-skip=${caption?.hasAttribute("data-i18n-skip")}>
    ${texts.map((text) => html`<span>${text}</span>`)}
    ${code ? html`<code class="item-card-serial-fallback">${code}</code>` : nothing}
  </p>`;
}

function layoutButtonOf({ host }: PreviewedCard) {
  const button = part(host, ".item-card-layout-button");
  if (!button) return nothing;
  return html`<button class="plain push" title=${OTHER_LAYOUT} @click=${() => button.click()}>${originalText(button)}</button>`;
}

function toolbar(
  panel: HTMLElement,
  { entry }: PreviewedCard,
  picture: HTMLElement | null,
  { close }: PopoutControls,
) {
  const serial = textOf(recordOf(entry).serial);
  const zoom = ({ currentTarget }: Event): void => {
    const { value } = currentTarget as HTMLInputElement;
    panel.style.setProperty("--zoom", String(Number(value) / 100));
    setLine(panel.querySelector("output"), `${value}%`);
  };
  const save = ({ currentTarget }: Event) =>
    whileDisabled([currentTarget as HTMLButtonElement], () =>
      saveScreenshot(serial, panel.querySelector(".line")),
    );
  const forPicture = html`
    <label class="row">Zoom <input type="range" aria-label="Card zoom" min="100" max="200" step="25" value="100" @input=${zoom}></label>
    <output>100%</output>
    ${serial && html`<button class="plain" @click=${save}>Save card screenshot</button>`}`;
  return html`
    <div class="row end">
      ${picture ? forPicture : nothing}
      <button data-close @click=${close}>Close</button>
    </div>
    <p class="line" role="status"></p>`;
}

async function saveScreenshot(serial: string, line: HTMLElement | null): Promise<void> {
  setLine(line, "Saving…");
  try {
    const reply = await zorv.saveNativeCardScreenshot({ serial });
    if (reply.ok) setLine(line, `Saved: ${reply.path}`, "ok");
    else if ("cancelled" in reply) setLine(line, "");
    else setLine(line, reply.message || "Card capture failed.", "bad");
  } catch (error) {
    setLine(line, messageOf(error), "bad");
  }
}

/** Where a popout goes that shows a picture larger than the page does. In CSS pixels. */

const WIDTH = 580;
const GAP = 12;

interface Size {
  width: number;
  height: number;
}

export const popoutWidth = (window: Size): number => Math.min(WIDTH, window.width - 2 * GAP);

/** Beside the picture where there is room, and as far down as leaves all of it in sight. */
export function placeBeside(
  picture: { left: number; right: number; top: number },
  height: number,
  window: Size,
): { left: number; top: number } {
  const width = popoutWidth(window);
  const right = picture.right + GAP;
  const left = picture.left - GAP - width;
  const lowest = window.height - GAP - height;
  let x = Math.max((window.width - width) / 2, GAP);
  if (right + width <= window.width - GAP) x = right;
  else if (left >= GAP) x = left;
  // A picture between two pixels is blurred.
  return { left: Math.round(x), top: Math.round(Math.max(Math.min(picture.top, lowest), GAP)) };
}
