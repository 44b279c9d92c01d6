/*
 * Tells which addresses the picture sites have, and fetches pictures for those sites that run on
 * this computer. Such a site gets an origin of its own, whose requests are handed on to it; its
 * status, content type and body come back.
 */
import type { PrivateOrigins } from "../../../desktop/private_origins.ts";
import { handlersOf } from "../../../host/operation_registry.ts";
import { askService } from "../../../host/services/ask_service.ts";
import { isOnThisComputer } from "../../../shared/loopback.ts";
import { PICTURE_RULES, type PictureSites, pictureSiteOperations } from "../shared/picture_sites.ts";

const LIMITS = { withinMs: 30_000, largest: 16 * 1024 * 1024 };

export const pictureSiteHandlers = (sites: PictureSites) =>
  handlersOf(pictureSiteOperations, {
    // Who has the sites may know of other services as well.
    pictureSites: () => ({
      codeSite: sites.codeSite,
      rollSite: sites.rollSite,
      communityLibrary: sites.communityLibrary,
    }),
  });

/** What our window answers for the sites that are on this computer. */
export const pictureOrigins = (sites: PictureSites): PrivateOrigins =>
  Object.fromEntries(
    Object.entries(PICTURE_RULES).flatMap(([site, { ownOrigin }]) => {
      const home = new URL(sites[site as keyof PictureSites]);
      // A site elsewhere gets no entry here.
      return isOnThisComputer(home) ? [[ownOrigin, handOn(home.origin)]] : [];
    }),
  );

const handOn =
  (origin: string): PrivateOrigins[string] =>
  async ({ pathname }) => {
    // The path alone is handed on, without a query, and a redirect is to count as a failure rather
    // than be followed.
    const { reply, body } = await askService(`${origin}${pathname}`, { redirect: "error", ...LIMITS });
    return {
      status: reply.status,
      headers: { "Content-Type": reply.headers.get("Content-Type") ?? "" },
      body,
    };
  };
