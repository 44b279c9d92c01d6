/** Where a code was published, for whoever wants to read more of it. */

import { answerTo } from "../../../page/actions/answers.ts";
import { activeBl4Entry, catalogState } from "./catalog_state.ts";
import { sourceLink } from "./source_link.ts";

export async function openBl4CatalogSource(button: HTMLElement): Promise<void> {
  const entry = activeBl4Entry();
  const link = entry && sourceLink(entry, catalogState.bl4Wanted.choices.source);
  if (!(link && (await zorv.openExternal(link)))) {
    answerTo(button).tell({ text: "This code has no public source link.", kind: "warning" });
  }
}
