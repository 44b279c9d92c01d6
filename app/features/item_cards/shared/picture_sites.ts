/** Who publishes pictures of items' cards. Any other address could show anything, and hear who looks at what. */

import { isOnThisComputer } from "../../../shared/loopback.ts";
import { forPageOnly, type PageMethods } from "../../../shared/page_api.ts";

interface SiteRule {
  /**
   * The page takes pictures over https alone, and the browser lets it reach no address of this computer. A service
   * that is tried out here has no other, so our window hands its pictures on, from this origin.
   */
  ownOrigin: string;
  isPicture(url: URL): boolean;
}

export const PICTURE_RULES = {
  codeSite: {
    ownOrigin: "https://codes.zorv.localhost",
    isPicture: ({ pathname }) => pathname.startsWith("/QEB/"),
  },
  rollSite: {
    ownOrigin: "https://rolls.zorv.localhost",
    isPicture: ({ username, password }) => !username && !password,
  },
  communityLibrary: {
    ownOrigin: "https://community.zorv.localhost",
    isPicture: ({ pathname }) => /^\/images\/[\da-f-]+$/i.test(pathname),
  },
} satisfies Record<string, SiteRule>;

type Site = keyof typeof PICTURE_RULES;

/** Their addresses. */
export type PictureSites = Readonly<Record<Site, string>>;

/** Where the page gets the picture, if this site may publish one there. */
export function pictureOn(site: Site, address: unknown, sites: PictureSites): string | undefined {
  const { ownOrigin, isPicture } = PICTURE_RULES[site];
  const home = new URL(sites[site]);
  const origin = isOnThisComputer(home) ? ownOrigin : home.origin;
  const there = String(address).replace(`${home.origin}/`, `${origin}/`);
  const url = URL.canParse(there) ? new URL(there) : undefined;
  return url?.protocol === "https:" && url.origin === origin && isPicture(url) ? url.href : undefined;
}

/** Where the host gets a picture that the page gets from this address. */
export function pictureSource(address: string, sites: PictureSites): string {
  const { origin, pathname } = new URL(address);
  const [site] = Object.entries(PICTURE_RULES).find(([, { ownOrigin }]) => ownOrigin === origin) ?? [];
  return site ? new URL(pathname, sites[site as Site]).href : address;
}

export const pictureSiteOperations = {
  pictureSites: forPageOnly<[], PictureSites>(),
};

declare global {
  interface ZorvApi extends PageMethods<typeof pictureSiteOperations> {}
}
