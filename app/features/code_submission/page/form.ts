/** The form as it stands: what it holds, and what of it would be sent. */

import { getValue, valuesOf } from "../../../page/controls/fields.ts";
import { type Kind, pretty, setLine, setOutput, textElement } from "../../../page/controls/lines.ts";
import { elementGroup, fieldGroup } from "../../../page/elements.ts";
import { newestAnswers } from "../../../page/newest_answer.ts";
import { stateSlice } from "../../../page/state.ts";
import { SUBMITTED_TEXTS, type SubmittedTexts } from "../shared/submission.ts";
import { type CardFields, NO_FIELDS } from "./autofill.ts";

export const formEls = elementGroup({
  qebSubmitModal: "dialog",
  qebSubmitForm: "form",
  qebSubmitBase85: "textarea",
  qebSubmitDeserialized: "textarea",
  qebSubmitCardPreview: "div",
  qebSubmitName: "input",
  qebSubmitRarity: "select",
  qebSubmitCategory: "select",
  qebSubmitType: "select",
  qebSubmitDlc: "select",
  qebSubmitDlcStatus: "p",
  qebSubmitNotes: "textarea",
  qebSubmitCreator: "input",
  qebSubmitListing: "select",
  qebSubmitImage: "input",
  qebSubmitPayloadPreview: "pre",
  qebSubmitResult: "pre",
  qebSubmitResultFold: "details",
  qebSubmitStatus: "p",
  qebSubmitSendBtn: "button",
});

export const formState = stateSlice({
  /** What the last card has put into the fields. */
  qebSubmitAutofill: NO_FIELDS,
  /** The item whose card is shown. */
  qebSubmitCard: null as { serial: string } | null,
  /** Whose picture is attached. */
  qebSubmitScreenshotSource: "" as "card" | "upload" | "",
  qebSubmitting: false,
  /** The preview of what the site has accepted last. */
  qebSubmitAccepted: "",
});

/** Steps on the way from the code to its card, or to the site. Whatever changes the code drops them. */
export const steps = newestAnswers();

/** What the code site says is the same in every language. */
export function tell(text: string, kind: Kind, isData = false): void {
  setLine(formEls.qebSubmitStatus, text, kind);
  if (isData) formEls.qebSubmitStatus.replaceChildren(textElement("span", text, true));
}

export const tellResult = (title: string, details?: unknown): void =>
  setOutput(formEls.qebSubmitResult, details === undefined ? title : `${title}\n${pretty(details)}`);

const texts = fieldGroup("qebSubmit", SUBMITTED_TEXTS);

export const readTexts = (): Required<SubmittedTexts> => valuesOf(texts);

export const attachedImage = (): File | undefined => formEls.qebSubmitImage.files?.[0];

export const kilobytes = ({ size }: File): string => `${Math.ceil(size / 1024)} KB`;

export function previewText(): string {
  const image = attachedImage();
  const attached = image && `${image.name} (${image.type || "unknown type"}, ${kilobytes(image)})`;
  return Object.entries({ action: "submit", ...readTexts(), image: attached })
    .filter(([, value]) => value)
    .map(([name, value]) => `${name}: ${value}`)
    .join("\n");
}

/** The code comes first, in either of its forms: it brings the rest, the picture too. */
export function drawForm(): void {
  formEls.qebSubmitBase85.required = !getValue(formEls.qebSubmitDeserialized);
  setOutput(formEls.qebSubmitPayloadPreview, previewText());
  formEls.qebSubmitSendBtn.disabled = formState.qebSubmitting;
}

export const cardFieldsNow = (): CardFields => {
  const { name, category, type, rarity, notes, dlc } = readTexts();
  return { name, category, type, rarity, notes, dlc };
};
