/** Where a code was published, for whoever wants to read more of it. */

import { answerTo } from "../../../page/actions/answers.ts";
import type { CodeCatalogEntry } from "../shared/code_catalog.ts";
import { activeBl4Entry, catalogState } from "./catalog_state.ts";

export async function openBl4CatalogSource(button: HTMLElement): Promise<void> {
  const entry = activeBl4Entry();
  const link = entry && sourceLink(entry, catalogState.bl4Wanted.choices.source);
  if (!(link && (await zorv.openExternal(link)))) {
    answerTo(button).tell({ text: "This code has no public source link.", kind: "warning" });
  }
}

/** Where the code was published: on the site that the player has chosen, if it is there. Catalogs may name anything. */
export function sourceLink(
  { source_urls, url }: Pick<CodeCatalogEntry, "source_urls" | "url">,
  source = "",
): string | undefined {
  const link = URL.parse(source_urls[source] || url);
  const isPublic = link && /^https?:$/.test(link.protocol) && !link.username && !link.password;
  return isPublic ? link.href : undefined;
}
