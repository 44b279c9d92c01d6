/** The picture that goes with the code: its card, or one of the player's own. */

import { setLine, setTexts, textElement } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { fromBase64 } from "../../../shared/plain_data.ts";
import { toolAnswer } from "../../serial_tools/page/index.ts";
import { attachedImage, drawForm, formEls, formState, kilobytes, steps, tell } from "./form.ts";

const { qebSubmitImagePreview, qebSubmitShotStatus } = elementGroup({
  qebSubmitImagePreview: "div",
  qebSubmitShotStatus: "p",
});

const SOURCES: Record<typeof formState.qebSubmitScreenshotSource, (name: string) => string> = {
  "": () => "Screenshot: none yet.",
  card: () => "Screenshot: generated item card.",
  upload: (name) => `Screenshot: uploaded file (${name}).`,
};

let address = "";
/** The player's own, as long as the card is drawn that is to take its place. */
let replaced: File | undefined;

/** Whatever the file chooser holds by now. */
function showImage(source: typeof formState.qebSubmitScreenshotSource): void {
  replaced = undefined;
  URL.revokeObjectURL(address);
  const image = attachedImage();
  formState.qebSubmitScreenshotSource = image ? source : "";
  setLine(qebSubmitShotStatus, SOURCES[formState.qebSubmitScreenshotSource](image?.name ?? ""));
  if (image) {
    const picture = new Image();
    picture.src = address = URL.createObjectURL(image);
    picture.alt = "";
    qebSubmitImagePreview.replaceChildren(
      picture,
      textElement("span", `${image.name} ${kilobytes(image)}`, true),
    );
    tell("Image attached. Submission will go to QEB Pending for developer review.", "ok");
  } else {
    qebSubmitImagePreview.textContent = "No image selected.";
  }
  drawForm();
}

function attach(files: readonly File[], source: "card" | "upload" = "card"): void {
  const list = new DataTransfer();
  for (const file of files) list.items.add(file);
  formEls.qebSubmitImage.files = list.files;
  showImage(source);
}

export const removeImage = (): void => attach([]);

const attachUpload = (image: File): void => attach([image], "upload");

export const showUpload = (): void => showImage("upload");

/** It shows another item than the one that comes. A picture of the player's own stays. */
export function removeCardImage(): void {
  if (replaced) attachUpload(replaced);
  else if (formState.qebSubmitScreenshotSource === "card") removeImage();
}

/**
 * Takes the card as the picture, unless the player chooses one of his own before it is drawn. Until then there is none:
 * the one before it may show another item, and nothing is sent without.
 */
export async function captureCard(): Promise<boolean> {
  const card = formState.qebSubmitCard;
  if (!card) {
    tell("Generate an item card first, then use it as the screenshot.", "warning");
    return false;
  }
  if (formState.qebSubmitScreenshotSource === "card") return tellCaptured();
  const before = attachedImage() ?? replaced;
  removeImage();
  replaced = before;
  tell("Generating item card from serial...", "");
  const reply = await steps.wait(toolAnswer(zorv.captureNativeCard(card)));
  if (!reply) return false;
  if (attachedImage()) return true;
  if (!reply.ok) {
    if (replaced) attachUpload(replaced);
    const next = "Upload an image, or open the game and generate the card again.";
    setTexts(formEls.qebSubmitStatus, ["Could not capture the item card as a screenshot.", next], "bad");
    return false;
  }
  attach([new File([fromBase64(reply.base64)], "zorv-item-card.png", { type: "image/png" })]);
  return tellCaptured();
}

function tellCaptured(): true {
  tell(
    "Item card captured as the QEB screenshot. Upload a different image if you want a photo instead.",
    "ok",
  );
  return true;
}
