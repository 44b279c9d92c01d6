/** Walks through the library's pages, for whoever lists its folders. */

import type { CommunityFolderRow } from "../shared/index.ts";
import { askLibrary } from "./ask_library.ts";

export type PageStep = "start" | "next" | "previous";

export function createFolderListing() {
  let query = "";
  /** Of the pages up to the one that is shown. */
  let offsets = [0];
  let next: number | undefined;

  const after = (step: PageStep): number[] => {
    if (step === "previous" && offsets.length > 1) return offsets.slice(0, -1);
    return step === "next" && next !== undefined ? [...offsets, next] : [0];
  };

  return {
    hasPrevious: (): boolean => offsets.length > 1,
    hasNext: (): boolean => next !== undefined,
    /** A search counts from the first page on. Where the library does not answer, everything stays as it was. */
    async list(step: PageStep, search = ""): Promise<CommunityFolderRow[]> {
      const q = step === "start" ? search : query;
      const walked = after(step);
      const reply = await askLibrary("list", { q, offset: walked.at(-1) ?? 0 });
      query = q;
      offsets = walked;
      next = reply.next ?? undefined;
      return reply.folders;
    },
  };
}
