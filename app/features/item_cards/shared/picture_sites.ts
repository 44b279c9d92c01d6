/** Who publishes pictures of items' cards. Any other address could show anything, and hear who looks at what. */

import { forPageOnly, type PageMethods } from "../../../shared/page_api.ts";

const RULES = {
  codeSite: ({ host, pathname }: URL, site: URL) => host === site.host && pathname.startsWith("/QEB/"),
  rollSite: ({ origin, username, password }: URL, site: URL) =>
    origin === site.origin && !username && !password,
  communityLibrary: ({ host, pathname }: URL, site: URL) =>
    host === site.host && /^\/images\/[\da-f-]+$/i.test(pathname),
};

type Site = keyof typeof RULES;

/** Their addresses. */
export type PictureSites = Readonly<Record<Site, string>>;

/** The address in its usual form, if this site may publish a picture there. */
export function pictureOn(site: Site, address: unknown, sites: PictureSites): string | undefined {
  if (typeof address !== "string" || !URL.canParse(address)) return undefined;
  const url = new URL(address);
  return url.protocol === "https:" && RULES[site](url, new URL(sites[site])) ? url.href : undefined;
}

export const pictureSiteOperations = {
  pictureSites: forPageOnly<[], PictureSites>(),
};

declare global {
  interface ZorvApi extends PageMethods<typeof pictureSiteOperations> {}
}
