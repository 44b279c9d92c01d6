/**
 * Opens and makes encrypted saves. Both take their time with large ones, so they belong into a thread of their own:
 * see `runInThread`.
 */

import { type SaveFormat, sealedSave } from "./sealed_save.ts";

/** New saves get the first one. */
const formats: readonly [SaveFormat, ...SaveFormat[]] = [sealedSave];

const formatOf = (save: Uint8Array) => formats.find(({ recognizes }) => recognizes(save));

/** Why a save can't be opened by any account; empty when one may. */
export const saveProblem = (save: Uint8Array): string =>
  formatOf(save) ? "" : "This save format is not supported.";

/** The save's text, as YAML in UTF-8. */
export function decryptSave(save: Uint8Array, account: string): Uint8Array {
  const format = formatOf(save);
  if (!format) throw new Error(saveProblem(save));
  return format.decrypt(save, account);
}

export const encryptSave = (text: string, account: string): Uint8Array => formats[0].encrypt(text, account);
