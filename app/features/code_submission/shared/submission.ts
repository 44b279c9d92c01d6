/** A player's own code on its way to the code site, whose developers look at it before anybody else sees it. */

import { type HostResult, narrowedForPhone, type PageMethods } from "../../../shared/page_api.ts";

/** What the site is told; each may be missing or empty. */
export interface QebSubmission {
  listing?: string;
  dlc?: string;
  name?: string;
  creator?: string;
  type?: string;
  category?: string;
  rarity?: string;
  base85?: string;
  deserialized?: string;
  notes?: string;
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
  endpoint?: string;
  data?: unknown;
  rawText?: string;
  /** Where the submitter may still change it. */
  editUrl?: string;
  published?: boolean;
}

export const submissionOperations = {
  submitQebCode: narrowedForPhone<[submission: QebSubmission], QebSubmitResult>(),
};

declare global {
  interface ZorvApi extends PageMethods<typeof submissionOperations> {}
}
