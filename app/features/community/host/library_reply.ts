/** What the library has answered. All that takes its time with a large folder happens here. */

import { createHash } from "node:crypto";
import { foreignJson } from "../../../host/services/foreign_json.ts";
import { recordOf, textOf } from "../../../shared/loose_values.ts";
import { isRecord } from "../../../shared/plain_data.ts";
import { type PictureSites, pictureOn } from "../../item_cards/shared/index.ts";
import type { CommunityFolderPresentation } from "../shared/community_calls.ts";
import { type CommunityItem, folderDigest, normalize } from "../shared/community_folder_contract.ts";

export type LibraryReply = Record<string, unknown>;

export interface LibraryAnswer {
  status: number;
  body: Uint8Array;
  /** From where the page takes pictures. */
  sites: PictureSites;
}

const LONGEST_TITLE = 180;
const LONGEST_SOURCE = 80;

/** Whatever goes wrong is said in a sentence for the user. */
export async function readLibraryAnswer({ status, body, sites }: LibraryAnswer): Promise<LibraryReply> {
  const reply = parseReply(new TextDecoder().decode(body));
  const isSuccess = status >= 200 && status < 300 && reply.ok === true;
  if (!isSuccess) throw new Error(textOf(reply.message) || `Library request failed (${status}).`);
  return reply.folder ? withCheckedFolder(reply, sites) : reply;
}

function parseReply(text: string): LibraryReply {
  const reply = foreignJson(text);
  if (isRecord(reply)) return reply;
  throw new Error("The online library did not return valid folder data.");
}

/** The reply with its folder, if that arrived as it was sent, and with how the library shows each item. */
async function withCheckedFolder(reply: LibraryReply, sites: PictureSites): Promise<LibraryReply> {
  const folder = normalize(reply.folder);
  if ((await folderDigest(folder)) !== reply.digest) {
    throw new Error("Folder integrity check failed. Nothing was imported.");
  }
  const details = recordOf(reply.item_details);
  const presentations = folder.items.map((item) => presentationOf(item, details, sites));
  return { ...reply, folder, presentations };
}

function presentationOf(
  { name, serial }: CommunityItem,
  itemDetails: Record<string, unknown>,
  sites: PictureSites,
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
