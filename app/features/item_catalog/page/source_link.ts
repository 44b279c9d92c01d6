import type { CodeCatalogEntry } from "../shared/code_catalog.ts";

/** Where the code was published: on the site that the player has chosen, if it is there. Catalogs may name anything. */
export function sourceLink(
  { source_urls, url }: Pick<CodeCatalogEntry, "source_urls" | "url">,
  source = "",
): string | undefined {
  const link = URL.parse(source_urls[source] || url);
  const isPublic = link && /^https?:$/.test(link.protocol) && !link.username && !link.password;
  return isPublic ? link.href : undefined;
}
