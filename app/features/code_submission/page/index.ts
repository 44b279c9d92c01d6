import { askPlayer } from "../../../page/actions/dialogs.ts";
import { onClick } from "../../../page/controls/clicks.ts";
import { copyText, setLine } from "../../../page/controls/lines.ts";
import type { PageFeature } from "../../../page/page_feature.ts";
import { NO_FIELDS } from "./autofill.ts";
import { chooseAll, fillChoices, showTypes } from "./choices.ts";
import { drawForm, formEls, formState, previewText, tellResult } from "./form.ts";
import { askForCode, followSerial, generateCard, useTarvEditorSerial } from "./item_card.ts";
import { captureCard, removeImage, showUpload } from "./screenshot.ts";
import { submitForm } from "./send_form.ts";

const { qebSubmitModal, qebSubmitForm, qebSubmitBase85, qebSubmitDeserialized } = formEls;

const EMPTY = { ...NO_FIELDS, dlc: "Base Game" };
let emptyPreview = "";

function clearForm(): void {
  formState.qebSubmitAutofill = EMPTY;
  formState.qebSubmitAccepted = "";
  qebSubmitForm.reset();
  chooseAll(EMPTY);
  removeImage();
  setLine(
    formEls.qebSubmitDlcStatus,
    "Content pack is detected when the serial is decoded; manual override is available.",
  );
  tellResult("No submission sent yet.");
  formEls.qebSubmitResultFold.open = false;
  askForCode();
  emptyPreview = previewText();
}

async function resetForm(): Promise<void> {
  const isUntouched = [emptyPreview, formState.qebSubmitAccepted].includes(previewText());
  const question = { title: "Reset the form", text: "What you have entered is lost.", confirm: "Reset" };
  if (isUntouched || (await askPlayer(question))) clearForm();
}

/** What has been entered stays until it is sent: a dialog is soon closed by mistake. */
function open(): void {
  if (previewText() === formState.qebSubmitAccepted) clearForm();
  qebSubmitModal.showModal();
}

/** By a click beside it, but not by one that began in it, or by the second one of a double-click that opened it. */
function closeBeside(): void {
  let pressed: EventTarget | null = null;
  qebSubmitModal.addEventListener("pointerdown", ({ target }) => {
    pressed = target;
  });
  qebSubmitModal.addEventListener("click", ({ target, detail }) => {
    if (target === qebSubmitModal && pressed === target && detail === 1) qebSubmitModal.close();
  });
}

export const codeSubmission: PageFeature = {
  name: "code submission",
  wire() {
    fillChoices();
    clearForm();
    closeBeside();
    onClick("#bl4SubmitQebBtn", open);
    onClick("#qebSubmitCloseBtn", () => qebSubmitModal.close());
    onClick("#qebSubmitClearBtn", resetForm);
    onClick("#qebSubmitDecodeBtn", () => generateCard(false));
    onClick("#qebSubmitCardBtn", () => generateCard(true));
    onClick("#qebSubmitUseEditorBtn", useTarvEditorSerial);
    onClick("#qebSubmitUseCardShotBtn", captureCard);
    onClick("#qebSubmitCopyPayloadBtn", () =>
      copyText(previewText(), formEls.qebSubmitStatus, "Submission preview"),
    );
    for (const field of [qebSubmitBase85, qebSubmitDeserialized]) {
      field.addEventListener("input", () => followSerial(field));
    }
    formEls.qebSubmitCategory.addEventListener("change", () => showTypes());
    formEls.qebSubmitImage.addEventListener("change", showUpload);
    for (const edit of ["input", "change"]) qebSubmitForm.addEventListener(edit, drawForm);
    // Between the clicks of a double-click, an answer may come that leaves open whether the code has arrived.
    formEls.qebSubmitSendBtn.addEventListener("click", (event) => {
      if (event.detail > 1 && qebSubmitForm.checkValidity()) event.preventDefault();
    });
    qebSubmitForm.addEventListener("submit", () => void submitForm());
  },
};
