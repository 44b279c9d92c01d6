/** The picture that goes with a code. */

import { stat } from "node:fs/promises";
import { basename, extname } from "node:path";
import { readWhole } from "../../../host/files/held_files.ts";
import { textOf } from "../../../shared/loose_values.ts";
import { IMAGE_TYPES, WRONG_IMAGE } from "../shared/complete.ts";
import type { QebSubmission } from "../shared/submission.ts";

/** Many times what a screenshot has. All of it is in memory while it is sent. */
const LARGEST_MB = 64;

const TYPES_BY_EXTENSION: Readonly<Record<string, string>> = {
  ".png": "image/png",
  ".jpg": "image/jpeg",
  ".jpeg": "image/jpeg",
  ".webp": "image/webp",
};

/** Fails with a sentence for the user. */
export async function submittedImage(submission: QebSubmission): Promise<File> {
  const path = textOf(submission.imagePath);
  const stated = textOf(submission.imageType).toLowerCase();
  const known = IMAGE_TYPES.includes(stated) ? stated : undefined;
  const type = known ?? (path ? TYPES_BY_EXTENSION[extname(path).toLowerCase()] : "image/png");
  const bytes = path ? await readImage(path) : decodeImage(textOf(submission.imageBase64));
  if (!type) throw new Error(WRONG_IMAGE);
  return new File([bytes], textOf(submission.imageName, basename(path), "zorv-item-card.png"), { type });
}

async function readImage(path: string): Promise<Buffer> {
  const file = await stat(path).catch(() => undefined);
  if (!file) throw new Error("Selected image file could not be read.");
  if (!file.isFile()) throw new Error("Selected image path is not a file.");
  if (file.size > LARGEST_MB * 1024 * 1024) {
    throw new Error(`Choose an image smaller than ${LARGEST_MB} MB.`);
  }
  return readWhole(path);
}

function decodeImage(text: string): Buffer {
  const base64 = text.replace(/^data:image\/[a-z\d.+-]+;base64,/i, "").trim();
  if (!/^[a-z\d+/\s]*=*$/i.test(base64)) throw new Error("Item-card screenshot could not be decoded.");
  const bytes = Buffer.from(base64, "base64");
  if (!bytes.length) throw new Error("Item-card screenshot was empty.");
  return bytes;
}
