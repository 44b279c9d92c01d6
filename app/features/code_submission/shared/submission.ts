/** A player's own code on its way to the code site, whose developers look at it before anybody else sees it. */

import { type HostResult, narrowedForPhone, type PageMethods } from "../../../shared/page_api.ts";
import type { CardCaptureResult } from "../../item_cards/shared/index.ts";
import type { QebSubmitFields } from "../../item_catalog/shared/index.ts";

/** What the site is told of a code, in the order in which it gets them. The form has a field for each. */
export const SUBMITTED_TEXTS = [
  ...(["listing", "dlc", "name", "creator", "type", "category", "rarity"] as const),
  ...(["base85", "deserialized", "notes"] as const),
] as const;

/** Each may be missing or empty. */
export type SubmittedTexts = Partial<Record<(typeof SUBMITTED_TEXTS)[number], string>>;

export interface QebSubmission extends SubmittedTexts {
  /** The picture: a file on this computer, or its bytes in Base64. The phone may send bytes alone. */
  imagePath?: string;
  imageBase64?: string;
  imageType?: string;
  imageName?: string;
  imageSize?: number;
}

export interface QebSubmitResult extends HostResult {
  message: string;
  /** 0 when no reply came; missing when nothing was sent. */
  status?: number;
  /** The site may have taken the code, and has not said so. */
  isUnconfirmed?: boolean;
  endpoint?: string;
  data?: unknown;
  rawText?: string;
  /** Where the submitter may still change it. */
  editUrl?: string;
  published?: boolean;
}

/** What the phone shows of a code before it is submitted. */
export type QebPrepareResult =
  | {
      ok: true;
      serial: string;
      human: string;
      fields: QebSubmitFields;
      capture: CardCaptureResult | { ok: false; message: string };
    }
  | { ok: false; message: string };

export const submissionOperations = {
  submitQebCode: narrowedForPhone<[submission: QebSubmission], QebSubmitResult>(),
};

declare global {
  interface ZorvApi extends PageMethods<typeof submissionOperations> {}
}
