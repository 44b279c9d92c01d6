/** The panel in which a player looks at his card: what it holds, and what its controls do. */

import { html, render } from "lit-html";
import { whileDisabled } from "../../../page/controls/buttons.ts";
import { setLine } from "../../../page/controls/lines.ts";
import { messageOf } from "../../../shared/errors.ts";

/** One that stays has controls. */
export interface PopoutControls {
  /** Empty for an item without a code, of which no picture can be made. */
  serial: string;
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

/** With its measures, the panel has its height at once. */
const copyOf = ({ src, alt, naturalWidth, naturalHeight }: HTMLImageElement) =>
  html`<img id=${PICTURE} src=${src} alt=${alt} width=${naturalWidth} height=${naturalHeight}
    draggable="false" referrerpolicy="no-referrer">`;

/** What is no picture is handed over as it is to be shown. */
export function drawPopout(panel: HTMLElement, shown: HTMLElement, controls?: PopoutControls): void {
  const copy = shown instanceof HTMLImageElement ? copyOf(shown) : shown;
  if (copy instanceof HTMLElement) copy.id = PICTURE;
  render(
    controls
      ? html`${toolbar(panel, controls)}
          <div class="item-card-preview-area" tabindex="0" role="group" aria-label="Full card; scroll to read">${copy}</div>`
      : html`<div class="item-card-preview-area">${copy}</div>
          <p class="quiet">Preview · Click View card to keep open, scroll or zoom</p>`,
    panel,
  );
}

function toolbar(panel: HTMLElement, { serial, close }: PopoutControls) {
  const zoom = ({ currentTarget }: Event): void => {
    const { value } = currentTarget as HTMLInputElement;
    panel.style.setProperty("--zoom", String(Number(value) / 100));
    setLine(panel.querySelector("output"), `${value}%`);
  };
  const save = ({ currentTarget }: Event) =>
    whileDisabled([currentTarget as HTMLButtonElement], () =>
      saveScreenshot(serial, panel.querySelector(".line")),
    );
  return html`
    <div class="row">
      <label class="row">Zoom <input type="range" aria-label="Card zoom" min="100" max="200" step="25" value="100" @input=${zoom}></label>
      <output>100%</output>
      ${serial && html`<button class="plain" @click=${save}>Save card screenshot</button>`}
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
