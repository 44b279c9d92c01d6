import { askService } from "../../../host/services/ask_service.ts";
import { type PictureSites, pictureSource } from "../shared/picture_sites.ts";
import { pictureSize } from "./picture_size.ts";

const LIMITS = { withinMs: 10_000, largest: 16 * 1024 * 1024, tooLarge: "This picture is too large." };

/** A display of 8K. A few kilobytes may hold a picture that fills the memory once it is drawn. */
const MOST_PIXELS = 7680 * 4320;

/** The file of a picture that a catalog has published. Whatever arrives is data from elsewhere, of any kind. */
export async function fetchPicture(address: string, sites: PictureSites): Promise<Buffer> {
  const { reply, body } = await askService(pictureSource(address, sites), LIMITS);
  const size = reply.ok && pictureSize(body);
  if (!size) throw new Error("There is no picture at this address.");
  if (size.width * size.height > MOST_PIXELS) throw new Error(LIMITS.tooLarge);
  return body;
}
