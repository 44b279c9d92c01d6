/*
 * Joins cards that the game builds, pictures from the code catalogs and pictures from other sites
 * into one feature for the host core. The core lends its folders, request bridge and window scale,
 * and gets back operation handlers and answers by origin. The card picture handlers draw on the
 * other parts, so those are made first.
 */
import type { HostCore } from "../../../host/core.ts";
import type { HostFeature } from "../../../host/host_feature.ts";
import { CARD_ORIGIN } from "../shared/card_document.ts";
import type { PublishedImages } from "../shared/card_pictures.ts";
import { cardPictureHandlers } from "./card_picture_operations.ts";
import { catalogCardImages, catalogImageHandlers } from "./catalog_image_operations.ts";
import { createGameCards } from "./game_cards.ts";
import { pictureOrigins, pictureSiteHandlers } from "./picture_sites.ts";

export { serveCards } from "./serve_cards.ts";

/** Given the pictures that the code catalogs have. */
export function itemCards(core: HostCore, publishedImages: () => Promise<PublishedImages>) {
  const { services, window, built } = core;
  const catalogImages = catalogCardImages(publishedImages, core.pythonTools);
  // The three named ones have places of their own in the result; the rest goes out as it is, and
  // to the card picture handlers as well.
  const { handlers, serve, close, ...gameCards } = createGameCards({
    profile: core.profile,
    folders: { root: `${core.appResources}/native_card_ui`, built: built("card") },
    requestBridge: core.requestBridge,
    pixelRatio: window.pixelRatio,
    onPageCrash: core.pageCrashed,
  });
  return {
    ...gameCards,
    forgetPictures: catalogImages.reset,
    handlers: [
      handlers,
      pictureSiteHandlers(services),
      catalogImageHandlers(catalogImages),
      cardPictureHandlers(
        { ...gameCards, sites: services, lookup: catalogImages.lookup },
        core.userLanguage.choosePath,
      ),
    ],
    origins: { [CARD_ORIGIN]: serve, ...pictureOrigins(services) },
    hold: close,
  } satisfies HostFeature & typeof gameCards & { forgetPictures: unknown };
}
