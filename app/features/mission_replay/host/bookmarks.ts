/** States of missions that the player keeps, one file each. */

import { mkdir, readdir, stat } from "node:fs/promises";
import { join } from "node:path";
import { readWholeText } from "../../../host/files/held_files.ts";
import { writeFileWhole } from "../../../host/files/write_whole.ts";
import { recordOf, textOf } from "../../../shared/loose_values.ts";
import { isRecord } from "../../../shared/plain_data.ts";
import { sha256 } from "../../../shared/sha256.ts";
import { distanceBetween, type ReplayCapture } from "../shared/game_commands.ts";
import type { ReplayBookmark, ReplayBookmarkList, ReplayBookmarkSummary } from "../shared/save_replay.ts";
import { isReplayId, newReplayId } from "./replay_id.ts";
import type { SaveAccess } from "./save_access.ts";

/** What `createBookmarks` works with. */
interface BookmarkTools {
  /** Holds a file for each bookmark. */
  folder: string;
  saves: SaveAccess;
  /** Asks the game where the loaded character stands in his mission. */
  capture(): Promise<ReplayCapture>;
}

/** Whoever calls makes sure that no replay is under way. */
export interface ReplayBookmarks {
  /** Fails for a file whose contents don't fit together. */
  readBookmark(id: unknown): Promise<ReplayBookmark>;
  /** What can't be read is named in the message, and the others are listed. */
  bookmarks(): Promise<ReplayBookmarkList>;
  saveBookmark(name: unknown): Promise<ReplayBookmarkList>;
}

const LARGEST_BYTES = 8 * 1024 * 1024;
const LONGEST_NAME = 80;
const savedAt = {
  exact:
    "Bookmark saved with your exact position and captured mission/world state. Current equipment and levels are kept when replaying.",
  native:
    "Bookmark saved with its mission/world state and native spawn station. Update the game SDK to capture exact positions.",
};
/** In the game's units: a character who stands still moves a little. */
const STANDING_STILL = 10;

/** Whether the character has stayed where he was in his mission, so that the save in between holds the same. */
export function isSameMoment(before: ReplayCapture, after: ReplayCapture): boolean {
  const momentOf = ({ session, pid, guid, spec }: ReplayCapture) => {
    const { initial_objectives, checkpoint, world, placement } = spec.section;
    return JSON.stringify([
      session,
      pid,
      guid,
      spec.mission,
      initial_objectives,
      checkpoint,
      world,
      placement,
    ]);
  };
  if (momentOf(before) !== momentOf(after)) return false;
  if (before.spec.section.placement === "native") return true;
  const [from, to] = [before.spec.section.location, after.spec.section.location];
  return from !== undefined && to !== undefined && distanceBetween(from, to) <= STANDING_STILL;
}

const summaryOf = ({ id, name, created, spec }: ReplayBookmark): ReplayBookmarkSummary => ({
  id,
  name,
  created,
  mission: spec.title,
  world: spec.section.world,
  exactLocation: spec.section.placement === "exact",
});

export function createBookmarks({ folder, saves, capture }: BookmarkTools): ReplayBookmarks {
  const fileOf = (id: string): string => join(folder, `${id}.json`);

  async function readRecord(id: string): Promise<Record<string, unknown>> {
    if ((await stat(fileOf(id))).size > LARGEST_BYTES) throw new Error("Bookmark is too large");
    return recordOf(JSON.parse(await readWholeText(fileOf(id))));
  }

  async function readBookmark(id: unknown): Promise<ReplayBookmark> {
    if (!isReplayId(id)) throw new Error("Choose a saved bookmark");
    const bookmark = await readRecord(id);
    const { snapshot, spec } = bookmark as Partial<ReplayBookmark>;
    const isWhole =
      bookmark.id === id &&
      spec?.kind === "bookmark" &&
      isRecord(spec.section) &&
      typeof snapshot === "string" &&
      (await sha256(snapshot)) === spec.snapshot_sha256;
    if (!isWhole) throw new Error("Bookmark contents differ; no replay started");
    return bookmark as unknown as ReplayBookmark;
  }

  /** What the player calls it, as far as that can still be read. */
  const nameOf = (id: string): Promise<string> =>
    readRecord(id).then(
      ({ name }) => textOf(name) || `${id}.json`,
      () => `${id}.json`,
    );

  async function bookmarks(): Promise<ReplayBookmarkList> {
    await mkdir(folder, { recursive: true });
    const names = await readdir(folder);
    const ids = names.filter((name) => name.endsWith(".json")).map((name) => name.slice(0, -".json".length));
    const found: ReplayBookmarkSummary[] = [];
    const unusable: string[] = [];
    for (const id of ids.filter(isReplayId)) {
      await readBookmark(id).then(
        (bookmark) => found.push(summaryOf(bookmark)),
        async () => unusable.push(await nameOf(id)),
      );
    }
    found.sort((one, other) => (one.created < other.created ? 1 : -1));
    const message = `These bookmarks can't be used, since their files are damaged: ${unusable.join(", ")}.`;
    return { ok: true, bookmarks: found, ...(unusable.length && { message, isPartial: true }) };
  }

  async function saveBookmark(chosen: unknown): Promise<ReplayBookmarkList> {
    const name = textOf(chosen);
    if (!name || name.length > LONGEST_NAME) throw new Error("Name this bookmark (up to 80 characters)");
    const before = await capture();
    const { file, bytes, yaml } = await saves.locate(before.guid);
    const { spec, snapshot } = await saves.python("bookmark_capture", yaml, before.spec);
    if (!isSameMoment(before, await capture())) {
      throw new Error("The character or mission changed during capture; bookmark again");
    }
    const now = await saves.read(file);
    if (!now || Buffer.compare(now, bytes)) {
      throw new Error("Autosave changed during capture; wait for it to finish and bookmark again");
    }
    const bookmark: ReplayBookmark = {
      id: newReplayId(),
      name,
      created: new Date().toISOString(),
      spec,
      snapshot,
    };
    const text = JSON.stringify(bookmark, null, 2);
    if (Buffer.byteLength(text) > LARGEST_BYTES) {
      throw new Error("Bookmark exceeds the supported size; no bookmark saved");
    }
    await writeFileWhole(fileOf(bookmark.id), text);
    const list = await bookmarks();
    const saved = savedAt[before.spec.section.placement === "exact" ? "exact" : "native"];
    return { ...list, message: [saved, list.message].filter(Boolean).join(" ") };
  }

  return { readBookmark, bookmarks, saveBookmark };
}
