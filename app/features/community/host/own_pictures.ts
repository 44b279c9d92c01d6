import { askService } from "../../../host/services/ask_service.ts";
import type { CommunityFolderPresentation } from "../shared/community_calls.ts";
import { openedWith } from "./library_request.ts";

const LIMITS = {
  withinMs: 30_000,
  largest: 512 * 1024,
  tooLarge: "Screenshot exceeds download limit.",
};

/** Of all pictures together: a folder may have thousands, and the page gets them in one reply. */
const MOST_BYTES = 8 * 1024 * 1024;
const ALL_WITHIN_MS = 60_000;

type Presentations = readonly (CommunityFolderPresentation | null)[];

/**
 * The presentations with their pictures in them: only who has the key may see those of a folder that is not public,
 * and the page has none. Those that are too many are left out.
 */
export async function withOwnPictures(
  presentations: Presentations,
  key: string,
  origin: string,
): Promise<Presentations> {
  const shown: (CommunityFolderPresentation | null)[] = [];
  const until = performance.now() + ALL_WITHIN_MS;
  let bytes = 0;
  for (const presentation of presentations) {
    const [, path] = /^https:\/\/[^/]+(\/images\/.+)/.exec(presentation?.image_url ?? "") ?? [];
    if (!presentation || !path) {
      shown.push(presentation);
      continue;
    }
    const isLeftOut = bytes >= MOST_BYTES || performance.now() >= until;
    const image_url = isLeftOut ? "" : await ownPicture(`${origin}${path}`, key);
    bytes += image_url.length;
    shown.push({ ...presentation, image_url });
  }
  return shown;
}

async function ownPicture(address: string, key: string): Promise<string> {
  const { reply, body } = await askService(address, { ...openedWith(key), ...LIMITS });
  const isPicture = reply.ok && reply.headers.get("Content-Type") === "image/jpeg";
  return isPicture ? `data:image/jpeg;base64,${body.toString("base64")}` : "";
}
