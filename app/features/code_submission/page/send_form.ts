/** Sends the form to the code site, and tells how that went. */

import { noteSubmission } from "../../../page/closing.ts";
import { textElement } from "../../../page/controls/lines.ts";
import { messageOf } from "../../../shared/errors.ts";
import { recordOf } from "../../../shared/loose_values.ts";
import { setBl4Status } from "../../item_catalog/page/index.ts";
import { IMAGE_TYPES, missingFrom, requirement, WRONG_IMAGE } from "../shared/complete.ts";
import type { QebSubmission, QebSubmitResult } from "../shared/submission.ts";
import { verdictOn } from "../shared/verdict.ts";
import {
  attachedImage,
  drawForm,
  formEls,
  formState,
  previewText,
  readTexts,
  steps,
  tell,
  tellResult,
} from "./form.ts";
import { generateCard } from "./item_card.ts";
import { resultText } from "./result_text.ts";

const REVIEW = "Serial changed while preparing submission. Review the new card and submit again.";

/** Empty when it may be sent. */
function problemOf(texts: ReturnType<typeof readTexts>, image: File | undefined): string {
  const missing = [...(texts.listing ? [] : ["listing"]), ...missingFrom(texts, image !== undefined)];
  const type = image?.type.toLowerCase();
  return [missing.length && requirement(missing), type && !IMAGE_TYPES.includes(type) && WRONG_IMAGE]
    .filter(Boolean)
    .join(" ");
}

/** As a data address, which names its type. */
const contentsOf = (image: File, type: string): Promise<string> =>
  new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(new Blob([image], { type }));
  });

/** The host reads a file of the player's by itself; a picture that was drawn here has none. */
async function withImage(texts: QebSubmission, image: File): Promise<QebSubmission> {
  const { name: imageName, type: imageType, size: imageSize } = image;
  const submission = { ...texts, imageName, imageType, imageSize };
  const imagePath = formState.qebSubmitScreenshotSource === "upload" ? zorv.getPathForFile(image) : "";
  if (imagePath) return { ...submission, imagePath };
  const type = imageType || "image/png";
  return { ...submission, imageType: type, imageBase64: await contentsOf(image, type) };
}

async function sendForm(): Promise<void> {
  // Until the card has come, the form still tells of the code before. It comes with the code in both of its forms.
  if (!formState.qebSubmitCard) {
    await generateCard(false);
    return formState.qebSubmitCard ? tell(REVIEW, "warning") : undefined;
  }
  const texts = readTexts();
  const image = attachedImage();
  const problem = problemOf(texts, image);
  if (problem || !image) return tell(problem, "bad");

  const preview = previewText();
  const submission = await steps.wait(withImage(texts, image).catch(() => null));
  if (submission === undefined) {
    return tell(REVIEW, "warning");
  }
  if (!submission) {
    const next = "Generate the item card or choose a file and retry.";
    return tell(`ZORV could not access the selected image. ${next}`, "bad");
  }
  tell("Submitting to QEB Pending...", "");
  tellResult("Submitting to QEB Pending...");
  const result = await noteSubmission(zorv.submitQebCode(submission));
  tellResult(resultText(result, submission));
  if (result.ok) {
    formState.qebSubmitAccepted = preview;
    tellAccepted(result);
  } else {
    formEls.qebSubmitResultFold.open = true;
    formEls.qebSubmitResult.scrollIntoView({ block: "nearest" });
    const told = shortMessage(result);
    tell(told, "bad", told === recordOf(result.data).message);
  }
  // The player may be at his next code by now.
  if (readTexts().base85 !== texts.base85) {
    formEls.qebSubmitStatus.prepend(textElement("span", texts.name, true), ": ");
  }
}

function tellAccepted({ editUrl }: QebSubmitResult): void {
  tell("Submitted to QEB Pending for developer review.", "ok");
  setBl4Status("Submitted code to QEB Pending for developer review.", "ok");
  if (editUrl) formEls.qebSubmitStatus.append(" ", textElement("span", "Edit URL:"), " ", editLink(editUrl));
}

/** What the site sends may be anything: only a web address can be clicked. */
function editLink(address: string): HTMLElement {
  if (!/^https?:/i.test(address)) return textElement("span", address, true);
  const link = document.createElement("a");
  link.href = link.textContent = address;
  link.dataset.creditLink = "";
  link.dataset.i18nSkip = "";
  return link;
}

/** An error page is for the result alone. */
const shortMessage = (result: QebSubmitResult): string =>
  /^\s*</.test(result.message) ? verdictOn(result) : result.message || "QEB submission failed.";

export async function submitForm(): Promise<void> {
  if (formState.qebSubmitting) return;
  formState.qebSubmitting = true;
  drawForm();
  try {
    await sendForm();
  } catch (error) {
    tellResult(`QEB submission failed:\n${error instanceof Error ? error.stack : error}`);
    tell(`QEB submission failed: ${messageOf(error)}`, "bad");
  } finally {
    formState.qebSubmitting = false;
    drawForm();
  }
}
