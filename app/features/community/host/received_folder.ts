import { createHash } from "node:crypto";
import { limitedBody } from "../../../host/limited_body.ts";
import { recordOf, textOf } from "../../../shared/loose_values.ts";
import { isRecord } from "../../../shared/plain_data.ts";
import { type PictureSites, pictureOn } from "../../item_cards/shared/index.ts";
import type { CommunityFolderPresentation } from "../shared/community_calls.ts";
import { type CommunityItem, folderDigest, normalize } from "../shared/community_folder_contract.ts";
import { type HttpClient, type LibraryReply, requestWith } from "./library_request.ts";

const LONGEST_TITLE = 180;
const LONGEST_SOURCE = 80;
const PICTURE_TIME_LIMIT_MS = 30_000;
const LARGEST_PICTURE = 512 * 1024;

export interface PictureSource {
  /** The library's own origin. */
  origin: string;
  sites: PictureSites;
  client: HttpClient;
}

type Presentations = (CommunityFolderPresentation | null)[];

/** The reply with its folder, if that arrived as it was sent, and with how the library shows each item. */
export async function withCheckedFolder(
  reply: LibraryReply,
  key: string | undefined,
  source: PictureSource,
): Promise<LibraryReply> {
  if (!reply.folder) return reply;
  const folder = normalize(reply.folder);
  if ((await folderDigest(folder)) !== reply.digest) {
    throw new Error("Folder integrity check failed. Nothing was imported.");
  }
  const details = recordOf(reply.item_details);
  const presentations = folder.items.map((item) => presentationOf(item, details, source));
  const isPrivate = key !== undefined && reply.status !== "approved";
  return {
    ...reply,
    folder,
    presentations: isPrivate ? await withOwnPictures(presentations, key, source) : presentations,
  };
}

function presentationOf(
  { name, serial }: CommunityItem,
  itemDetails: Record<string, unknown>,
  { sites }: PictureSource,
): CommunityFolderPresentation | null {
  const serial_hash = createHash("sha256").update(serial).digest("hex");
  const details = itemDetails[serial_hash];
  if (!isRecord(details)) return null;
  const { title_source, title, image_url, image_source } = details;
  const isExact = title_source === "QEB";
  const picture = pictureOn("communityLibrary", image_url, sites) ?? pictureOn("codeSite", image_url, sites);
  return {
    serial_hash,
    title: (isExact && textOf(title).slice(0, LONGEST_TITLE)) || name,
    title_source: isExact ? "QEB exact code match" : "Saved item name",
    image_url: picture ?? "",
    image_source: textOf(image_source).slice(0, LONGEST_SOURCE),
  };
}

/** Only who has the key may see the pictures of a folder that is not public, and the page has none. */
async function withOwnPictures(
  presentations: Presentations,
  key: string,
  { origin, client }: PictureSource,
): Promise<Presentations> {
  const shown: Presentations = [];
  for (const presentation of presentations) {
    const [, path] = /^https:\/\/[^/]+(\/images\/.+)/.exec(presentation?.image_url ?? "") ?? [];
    shown.push(
      presentation && path
        ? { ...presentation, image_url: await ownPicture(`${origin}${path}`, key, client) }
        : presentation,
    );
  }
  return shown;
}

async function ownPicture(address: string, key: string, client: HttpClient): Promise<string> {
  const reply = await client(address, requestWith(key, PICTURE_TIME_LIMIT_MS));
  if (!reply.ok || reply.headers.get("Content-Type") !== "image/jpeg") {
    await reply.body?.cancel();
    return "";
  }
  const file = await limitedBody(reply, LARGEST_PICTURE, "Screenshot exceeds download limit.");
  return `data:image/jpeg;base64,${file.toString("base64")}`;
}
