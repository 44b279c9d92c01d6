import { askService } from "../../../host/services/ask_service.ts";
import { runInThread } from "../../../host/thread_job.ts";
import type { PictureSites } from "../../item_cards/shared/index.ts";
import { MAX_BYTES } from "../shared/community_folder_contract.ts";
import { type LibraryAnswer, type LibraryReply, readLibraryAnswer } from "./library_reply.ts";

export interface LibraryRequest {
  method?: "GET" | "POST" | "DELETE";
  /** Opens one submission. */
  key?: string;
  body?: object;
}

export interface Library {
  /** Where it is. */
  origin: string;
  /** From where the page takes pictures. */
  sites: PictureSites;
  /** The program of `library_thread.ts`. */
  threadScript: string;
}

const LIMITS = {
  withinMs: 60_000,
  largest: MAX_BYTES + 2 * 1024 * 1024,
  tooLarge: "The library returned an oversized response.",
};

/** To read a smaller one takes less time than to start a thread. */
const LARGE_BYTES = 512 * 1024;
const READING_MS = 60_000;

/** A redirection could take the key elsewhere, so none is followed. */
export const openedWith = (key: string | undefined) =>
  ({
    headers: {
      "Content-Type": "application/json",
      ...(key !== undefined && { Authorization: `Bearer ${key}` }),
    },
    redirect: "error",
  }) as const;

/** Whatever goes wrong is said in a sentence for the user. */
export const libraryRequests =
  ({ origin, sites, threadScript }: Library) =>
  async (route: string, { method = "GET", key, body }: LibraryRequest = {}): Promise<LibraryReply> => {
    const answer = await askService(`${origin}${route}`, {
      ...openedWith(key),
      ...LIMITS,
      method,
      ...(body && { body: JSON.stringify(body) }),
    });
    const received: LibraryAnswer = { status: answer.reply.status, body: answer.body, sites };
    return received.body.length < LARGE_BYTES
      ? readLibraryAnswer(received)
      : runInThread(threadScript, received, READING_MS);
  };
