/** The library's own site, in a window of its own. */

import { setLine } from "../../../page/controls/lines.ts";
import { ZorvTranslateUi } from "../../../page/language/page_translator.ts";
import { messageOf } from "../../../shared/errors.ts";
import { doOnce } from "./panel_steps.ts";
import { shareEls } from "./share_folder.ts";

async function open(): Promise<void> {
  const { ok, message } = await zorv.openDeveloperPortal();
  if (!ok) throw new Error(message);
}

export function openDeveloperPortal(button: HTMLElement): Promise<void> {
  const { communitySubmitStatus } = shareEls;
  setLine(communitySubmitStatus, "");
  return doOnce(button, communitySubmitStatus, open);
}

/** The header has no line for an answer. */
export const openPortalFromHeader = (): Promise<void> =>
  open().catch((error) => alert(ZorvTranslateUi.text(messageOf(error))));
