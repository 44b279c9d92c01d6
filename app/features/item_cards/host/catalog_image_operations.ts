/*
 * Joins the picture lookup to Python on one side and to the page on the other. Codes from the page
 * are checked as a batch and looked up; the lookup runs the script when it needs identity keys. A
 * failure becomes a reply with an empty list, so the page can read the items either way.
 */
import { handlersOf } from "../../../host/operation_registry.ts";
import type { PythonTools } from "../../../host/python/python_tools.ts";
import { messageOf } from "../../../shared/errors.ts";
import { catalogImageOperations, type PublishedImages } from "../shared/card_pictures.ts";
import { type CatalogCardImages, createCatalogCardImages } from "./catalog_card_images.ts";

const MOST_AT_ONCE = 1000;
const IDENTIFY_MS = 60_000;

/**
 * Must print a list with one key for each code, in the order given: the lookup pairs them by place
 * and refuses a list of another length.
 */
const IDENTIFY = `import json, sys
from item_image_identity import image_identities
print(json.dumps(image_identities(json.load(sys.stdin))))`;

/** Given the pictures that the code catalogs have. */
export const catalogCardImages = (
  load: () => Promise<PublishedImages>,
  { runExternalPythonJson }: Pick<PythonTools, "runExternalPythonJson">,
): CatalogCardImages =>
  createCatalogCardImages({
    load,
    identify: (serials) => runExternalPythonJson(IDENTIFY, JSON.stringify(serials), IDENTIFY_MS),
  });

export const catalogImageHandlers = ({ lookup }: Pick<CatalogCardImages, "lookup">) =>
  handlersOf(catalogImageOperations, {
    async itemCardImages(_context, serials) {
      if (!Array.isArray(serials) || serials.length > MOST_AT_ONCE) {
        return { ok: false, items: [], message: "Invalid image lookup batch" };
      }
      try {
        return { ok: true, items: await lookup(serials) };
      } catch (error) {
        return { ok: false, items: [], message: messageOf(error) };
      }
    },
  });
