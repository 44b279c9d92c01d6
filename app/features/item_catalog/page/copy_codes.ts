/** Texts of codes for the clipboard; the player reads beside the button how that went. */

import { lineBeside } from "../../../page/actions/answer_place.ts";
import { getValue } from "../../../page/controls/fields.ts";
import { copyText, grouped } from "../../../page/controls/lines.ts";
import { activeBl4Entry, bl4SelectedEntries } from "./catalog_state.ts";
import { bl4ValidSerialEntries } from "./select_codes.ts";

export function copySelectedBl4Serials(button: HTMLElement): Promise<void> {
  const serials = bl4ValidSerialEntries(bl4SelectedEntries()).map(({ serial }) => serial.trim());
  return copyText(serials.join("\n"), lineBeside(button), `${grouped(serials.length)} BL4 serial(s)`);
}

export const copyBl4Serial = (button: HTMLElement): Promise<void> =>
  copyText(activeBl4Entry()?.serial, lineBeside(button), "BL4 serial");

export const copyBl4Breakdown = (button: HTMLElement): Promise<void> =>
  copyText(getValue("bl4Breakdown"), lineBeside(button), "BL4 parts breakdown");
