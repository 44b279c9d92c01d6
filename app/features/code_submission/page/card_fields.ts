/**
 * A card fills the form around what the player has entered himself. What of that belongs to another code is said, and
 * one click takes it from the card; another one brings it back.
 */

import { setLine, setTextValue, textElement } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { type CardField, type CardFields, fillFromCard, keptFrom, NO_FIELDS } from "./autofill.ts";
import { chooseAll } from "./choices.ts";
import { attachedImage, cardFieldsNow, drawForm, formEls, formState, tell } from "./form.ts";
import { attachUpload, captureCard } from "./screenshot.ts";

const { qebSubmitKept, qebSubmitTakeBtn, qebSubmitUndoTakeBtn } = elementGroup({
  qebSubmitKept: "span",
  qebSubmitTakeBtn: "button",
  qebSubmitUndoTakeBtn: "button",
});

const LABELS: Record<CardField | "picture", string> = {
  name: "Display name",
  category: "Manufacturer",
  type: "Type",
  rarity: "Rarity",
  notes: "Notes",
  dlc: "Content pack",
  picture: "Picture",
};

const NO_CARD = {
  code: "",
  offered: NO_FIELDS,
  /** What the form held when the card came. */
  held: NO_FIELDS,
  picture: undefined as File | undefined,
  isOtherCode: false,
};

let card = NO_CARD;
/** What the player has given up for the card's. */
let givenUp:
  | {
      fields: CardField[];
      now: CardFields;
      automatic: CardFields;
      picture: File | undefined;
      /** What the form held then. */
      taken: CardFields;
    }
  | undefined;

const ownPicture = () => (formState.qebSubmitScreenshotSource === "upload" ? attachedImage() : undefined);

const filling = () => ({
  now: cardFieldsNow(),
  automatic: formState.qebSubmitAutofill,
  offered: card.offered,
});

function kept() {
  if (!formState.qebSubmitCard) return { fields: [], picture: undefined };
  const fields = keptFrom(filling(), card.held);
  const picture = card.isOtherCode && card.picture === ownPicture() ? card.picture : undefined;
  // The card can't better what it doesn't know, but what was said of another item is wrong here.
  return { fields: fields.filter((field) => card.isOtherCode || card.offered[field]), picture };
}

function write({ now, automatic }: { now: CardFields; automatic: CardFields }): void {
  formState.qebSubmitAutofill = automatic;
  chooseAll(now);
  setTextValue(formEls.qebSubmitName, now.name);
  setTextValue(formEls.qebSubmitNotes, now.notes);
  drawForm();
  drawKept();
}

export function forgetCard(): void {
  card = NO_CARD;
  givenUp = undefined;
  drawKept();
}

/** With `isAsked`, the player wants the card's values, and is told which ones he has in their place. */
export function fillFields(code: string, offered: CardFields, isAsked: boolean): void {
  const held = cardFieldsNow();
  if (code !== card.code) {
    const isOtherCode = card.code !== "";
    card = {
      code,
      offered,
      held: isOtherCode || isAsked ? held : NO_FIELDS,
      picture: ownPicture(),
      isOtherCode,
    };
    givenUp = undefined;
  } else {
    card = { ...card, offered };
    const { fields, picture } = kept();
    if (isAsked && !fields.length && !picture) card = { ...card, held, isOtherCode: false };
  }
  write(fillFromCard(filling()));
}

function drawKept(): void {
  const { fields, picture } = kept();
  const labels = [...fields, ...(picture ? ["picture" as const] : [])].map((field) => LABELS[field]);
  const told = card.isOtherCode ? "Still from the code before:" : "Your own entries stay:";
  setLine(qebSubmitKept, "", labels.length && card.isOtherCode ? "warning" : "");
  if (labels.length) {
    const listed = labels.flatMap((label, at) => [at ? ", " : " ", textElement("span", label)]);
    qebSubmitKept.replaceChildren(textElement("span", told), ...listed);
  }
  qebSubmitTakeBtn.hidden = !labels.length;
  qebSubmitUndoTakeBtn.hidden = !(givenUp && formState.qebSubmitCard);
}

export function tellFilled(): void {
  const { fields, picture } = kept();
  const isMixed = card.isOtherCode && (fields.length > 0 || picture !== undefined);
  const now = cardFieldsNow();
  const filled = (["name", "category", "type", "rarity"] as const).filter(
    (field) => card.offered[field] && now[field] === card.offered[field],
  );
  if (isMixed) {
    tell("Item card generated. Some details are still from the code before.", "warning");
  } else if (filled.length) {
    const screenshot = "Screenshot uses the item card unless you upload a different image.";
    tell(`Item card generated. Auto-filled ${filled.join(", ")}. ${screenshot}`, "ok");
  } else {
    tell("Item card generated. Fill remaining QEB fields manually.", "ok");
  }
}

/** The picture that it takes the place of may be one of those things that are said to be of another code. */
export async function takePicture(): Promise<boolean> {
  const taken = captureCard();
  drawKept();
  const isTaken = await taken;
  drawKept();
  return isTaken;
}

async function takeFromCard(): Promise<void> {
  const { fields, picture } = kept();
  const { now, automatic } = filling();
  givenUp = { fields, now, automatic, picture, taken: now };
  write(fillFromCard(filling(), fields));
  givenUp.taken = cardFieldsNow();
  if (!picture || (await takePicture())) tellFilled();
}

function bringBack(): void {
  if (!givenUp) return;
  const { fields, now: earlier, automatic, picture, taken } = givenUp;
  givenUp = undefined;
  const now = cardFieldsNow();
  const isLeft = (...those: CardField[]) => those.every((field) => now[field] === taken[field]);
  // What the player has entered since stays. Each maker has types of his own: these two come back together.
  const left = fields.filter((field) =>
    field === "category" || field === "type" ? isLeft("category", "type") : isLeft(field),
  );
  for (const field of left) now[field] = earlier[field];
  if (picture && !ownPicture()) attachUpload(picture);
  write({ now, automatic });
  tellFilled();
}

export function wireCardFields(): void {
  qebSubmitTakeBtn.addEventListener("click", takeFromCard);
  qebSubmitUndoTakeBtn.addEventListener("click", bringBack);
  for (const edit of ["input", "change"]) formEls.qebSubmitForm.addEventListener(edit, drawKept);
}
