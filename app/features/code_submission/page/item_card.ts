/** From the pasted code to the item's card, which fills the rest of the form. */

import { getValue } from "../../../page/controls/fields.ts";
import { setLine, setTextValue } from "../../../page/controls/lines.ts";
import { serialValidationMessage } from "../../../shared/item_serial.ts";
import { textOf } from "../../../shared/loose_values.ts";
import { catalogImage, fillBl4ItemCard } from "../../item_cards/page/index.ts";
import { type KnownCard, submitFieldsFromCard } from "../../item_catalog/shared/index.ts";
import { resolveOfflineCardMap, resolveOfflineRows } from "../../item_resolver/page/index.ts";
import { toolAnswer } from "../../serial_tools/page/index.ts";
import { editorSerialsNow } from "../../tarv_editor/page/index.ts";
import { type CardFields, fillFromCard } from "./autofill.ts";
import { chooseAll } from "./choices.ts";
import { cardFieldsNow, drawForm, formEls, formState, steps, tell, tellResult } from "./form.ts";
import { captureCard, removeCardImage } from "./screenshot.ts";

const PAUSE_IN_TYPING_MS = 450;

const CHANGED = "Serial changed. Generating a new item card...";

const { qebSubmitBase85, qebSubmitDeserialized, qebSubmitCardPreview } = formEls;

let due: number | undefined;

/** What is due or under way was meant for another code. */
function dropCard(told: string): void {
  clearTimeout(due);
  steps.drop();
  removeCardImage();
  formState.qebSubmitCard = null;
  qebSubmitCardPreview.textContent = told;
}

export function askForCode(): void {
  dropCard(
    "Paste a serial and click Fill deserialized to preview the item card and auto-fill fields we can decode.",
  );
  tell(
    "Paste a @U Base85 code, then Fill deserialized / Generate item card. Attach an image before submitting.",
    "warning",
  );
}

/** Writes the code in both of its forms. */
async function normalizeSerial(): Promise<boolean> {
  clearTimeout(due);
  const text = getValue(qebSubmitBase85) || getValue(qebSubmitDeserialized);
  if (!text) {
    tell("Paste a @U Base85 code or decoded serial first.", "warning");
    return false;
  }
  tell("Decoding / normalizing serial locally...", "");
  const reply = await steps.wait(toolAnswer(zorv.serialToolsConvert(text)));
  if (!reply) return false;
  const isRead = String(reply.ok).toLowerCase() === "true";
  const base85 = textOf(reply.serialized);
  // The tools would also read a list of codes.
  const problem = isRead ? serialValidationMessage(base85) : reply.message || "Serial normalize failed.";
  if (problem) {
    if (!formState.qebSubmitCard) qebSubmitCardPreview.textContent = "Item card failed.";
    tellResult("Serial normalize failed:", reply);
    tell(problem, "bad");
    return false;
  }
  const deserialized = textOf(reply.deserialized);
  setTextValue(qebSubmitBase85, base85);
  if (deserialized) setTextValue(qebSubmitDeserialized, deserialized);
  const message = reply.message || "Converted successfully.";
  tellResult("Serial normalized locally:", { base85, deserialized, message });
  drawForm();
  return true;
}

/**
 * The game speaks the player's language, and the code site its own: from the game, or a catalog, comes the name alone
 * where the rest is known without them.
 */
async function cardOf(serial: string): Promise<KnownCard & { serial: string }> {
  const known = (await resolveOfflineCardMap([serial])).get(serial);
  const published = (await catalogImage(serial))?.itemCard?.name;
  if (published) return { ...known, serial, display_name: published };
  const preview = await toolAnswer(zorv.nativeItemPreview(serial, false));
  if (!preview.ok) return { ...known, serial };
  const { Name, WhiteHeader, RarityLoc, ManufacturerName } = preview.widget;
  return {
    ...known,
    serial,
    display_name: textOf(Name, known?.display_name),
    item_type: textOf(known?.item_type, WhiteHeader),
    rarity: textOf(known?.rarity, RarityLoc),
    manufacturer: textOf(known?.manufacturer, ManufacturerName),
  };
}

function fillFields(offered: CardFields, isAsked: boolean): void {
  const filling = { now: cardFieldsNow(), automatic: formState.qebSubmitAutofill, offered };
  const { now, automatic } = fillFromCard(filling, isAsked);
  formState.qebSubmitAutofill = automatic;
  chooseAll(now);
  setTextValue(formEls.qebSubmitName, now.name);
  setTextValue(formEls.qebSubmitNotes, now.notes);
  drawForm();
}

function tellFilled(offered: CardFields): void {
  const now = cardFieldsNow();
  const filled = (["name", "category", "type", "rarity"] as const).filter(
    (field) => offered[field] && now[field] === offered[field],
  );
  const screenshot = "Screenshot uses the item card unless you upload a different image.";
  tell(
    filled.length
      ? `Item card generated. Auto-filled ${filled.join(", ")}. ${screenshot}`
      : "Item card generated. Fill remaining QEB fields manually.",
    "ok",
  );
}

async function showCard(isAsked: boolean): Promise<void> {
  tell("Generating item card from serial...", "");
  const card = await steps.wait(cardOf(getValue(qebSubmitBase85)));
  if (!card) return;
  formState.qebSubmitCard = card;
  fillBl4ItemCard(qebSubmitCardPreview, { serial: card.serial });
  const offered = submitFieldsFromCard(card, getValue(qebSubmitDeserialized));
  fillFields(offered, isAsked);
  const detected = `Detected from QEB part IDs: ${offered.dlc}. You can override the content pack.`;
  setLine(formEls.qebSubmitDlcStatus, detected, "ok");
  if (formState.qebSubmitScreenshotSource === "upload" || (await captureCard())) tellFilled(offered);
}

/** With `isAsked`, its values take the place of the player's own. */
export async function generateCard(isAsked: boolean): Promise<void> {
  removeCardImage();
  if (await normalizeSerial()) await showCard(isAsked);
}

/** What the tools could not look at may be good all the same. */
async function firstReadable(codes: readonly string[]): Promise<string | undefined> {
  for (const code of codes) {
    const { human, isUnread } = (await resolveOfflineRows([code])).get(code) ?? { isUnread: true };
    if (human || isUnread) return code;
  }
  return codes[0];
}

/** The item at which the player is at work in the editor. */
export async function useTarvEditorSerial(): Promise<void> {
  const codes = await editorSerialsNow();
  if (!codes.length) {
    return tell("No @U serial found in the Tarv Editor. Build or serialize an item first.", "warning");
  }
  dropCard(CHANGED);
  const code = await steps.wait(firstReadable(codes));
  if (!code) return;
  setTextValue(qebSubmitBase85, code);
  setTextValue(qebSubmitDeserialized, "");
  if (codes.length > 1) tell(`Found ${codes.length} editor serials; using the first one.`, "warning");
  await generateCard(true);
}

/** The other form of the code was that of another item. */
export function followSerial(edited: HTMLTextAreaElement): void {
  setTextValue(edited === qebSubmitBase85 ? qebSubmitDeserialized : qebSubmitBase85, "");
  if (getValue(edited)) {
    dropCard(CHANGED);
    due = window.setTimeout(generateCard, PAUSE_IN_TYPING_MS, false);
  } else {
    askForCode();
  }
}
