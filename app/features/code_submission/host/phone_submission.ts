/** How the phone submits codes. It has neither the item's card nor a file that lies here. */

import { messageOf } from "../../../shared/errors.ts";
import { recordOf, textOf } from "../../../shared/loose_values.ts";
import type { itemCards } from "../../item_cards/host/index.ts";
import { submitFieldsFromCard } from "../../item_catalog/shared/index.ts";
import type { itemResolver } from "../../item_resolver/host/index.ts";
import {
  type QebPrepareResult,
  type QebSubmission,
  type QebSubmitResult,
  SUBMITTED_TEXTS,
} from "../shared/submission.ts";

const LONGEST_CODE = 20_000;
const LONGEST_IMAGE = 11 * 1024 * 1024;

const FIELDS: readonly string[] = [...SUBMITTED_TEXTS, "imageBase64", "imageType"];

export type CardSources = Pick<ReturnType<typeof itemResolver>, "resolveSerialCardPayload"> &
  Pick<ReturnType<typeof itemCards>, "captureNativeCard">;

/** A path would make this computer send any of its files: it is left out, as is whatever else the phone may add. */
export const submitFromPhone =
  (submit: (submission: QebSubmission) => Promise<QebSubmitResult>) =>
  async (submission: unknown): Promise<QebSubmitResult> => {
    const given = recordOf(submission);
    const { imageBase64 = "", ...texts } = Object.fromEntries(
      FIELDS.map((name) => [name, textOf(given[name])]),
    );
    if (imageBase64.length > LONGEST_IMAGE) {
      return { ok: false, message: "Choose an image smaller than 8 MB." };
    }
    return submit({ ...texts, imageBase64 });
  };

export const prepareForPhone =
  ({ resolveSerialCardPayload, captureNativeCard }: CardSources) =>
  async (request: unknown): Promise<QebPrepareResult> => {
    const serial = textOf(recordOf(request).serial);
    if (!serial || serial.length > LONGEST_CODE) return { ok: false, message: "Enter one item code." };
    const [row] = (await resolveSerialCardPayload({ serial })).cards;
    if (!row?.ok || !row.card) return { ok: false, message: row?.message || "Could not decode this item." };
    const { human = "", card } = row;
    return {
      ok: true,
      serial: row.serial,
      human,
      fields: submitFieldsFromCard(card, human),
      capture: await captureNativeCard(card).catch((error) => ({ ok: false, message: messageOf(error) })),
    };
  };
