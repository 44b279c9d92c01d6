/** What the page and the phone may ask of the community library. */

import { forPageAndPhone, type HostResult, type PageMethods } from "../../../shared/page_api.ts";
import type { SerialBookmarksFile } from "../../saved_items/shared/index.ts";
import type { CommunityFolder } from "./community_folder_contract.ts";

export interface CommunityFolderRow {
  id: string;
  title: string;
  creator?: string;
  item_count?: number;
  status?: string;
}

/** One of the user's own submissions. */
export interface CommunitySubmission {
  id: string;
  title: string;
  digest: string;
  /** "sending" until the library has answered; then what it said last. */
  status: string;
  review_note?: string;
}

/** How the library shows an item of a folder. */
export interface CommunityFolderPresentation {
  serial_hash: string;
  title: string;
  title_source: "QEB exact code match" | "Saved item name";
  /** Empty where there is none. */
  image_url: string;
  image_source: string;
}

export interface CommunityFolderReply {
  ok: true;
  id: string;
  folder: CommunityFolder;
  digest: string;
  /** "approved" is public. */
  status: string;
  review_note?: string;
  /** Item codes that are too long to be delivered. */
  oversized_count?: number;
  /** One for each item of the folder, null for those that the library says nothing of. */
  presentations: (CommunityFolderPresentation | null)[];
}

interface CommunityStatusReply {
  ok: true;
  status: string;
  review_note?: string;
}

interface CommunityImportReply {
  ok: true;
  /** The saved items as they now are. */
  data: SerialBookmarksFile;
  warnings: string[];
  /** The new folder. */
  destination: string;
  imported: number;
}

interface Call<Payload, Reply> {
  payload: Payload;
  reply: Reply;
}

/** An `id` may also be a share link. */
interface CommunityFolderCalls {
  list: Call<
    { q?: string; offset?: number; limit?: number },
    { ok: true; folders: CommunityFolderRow[]; next?: number | null }
  >;
  get: Call<{ id: string }, CommunityFolderReply>;
  info: Call<undefined, { ok: true; endpoint: string }>;
  mine: Call<undefined, { ok: true; submissions: CommunitySubmission[] }>;
  submit: Call<{ folder: CommunityFolder }, CommunityStatusReply>;
  status: Call<{ id: string }, CommunityFolderReply>;
  withdraw: Call<{ id: string }, CommunityStatusReply>;
  retry: Call<{ id: string }, CommunityStatusReply>;
  /** Takes the folder only as it was previewed, which its `digest` tells. */
  import: Call<{ id: string; digest: string; destination?: string }, CommunityImportReply>;
}

export type CommunityFolderCall = keyof CommunityFolderCalls;
export type CommunityPayload<Name extends CommunityFolderCall> = CommunityFolderCalls[Name]["payload"];
export type CommunityReply<Name extends CommunityFolderCall> = CommunityFolderCalls[Name]["reply"];

type Answer<Name extends CommunityFolderCall> = CommunityReply<Name> | (HostResult & { ok: false });

export const communityOperations = {
  communityFolders: forPageAndPhone<
    [operation: CommunityFolderCall, payload?: CommunityPayload<CommunityFolderCall>],
    Answer<CommunityFolderCall>
  >(),
  /** Opens on this computer, also for a phone. */
  openDeveloperPortal: forPageAndPhone<[], HostResult>(),
};

declare global {
  interface ZorvApi extends Omit<PageMethods<typeof communityOperations>, "communityFolders"> {
    /** Each operation has a payload and a reply of its own. */
    communityFolders<Name extends CommunityFolderCall>(
      operation: Name,
      payload?: CommunityPayload<Name>,
    ): Promise<Answer<Name>>;
  }
}
