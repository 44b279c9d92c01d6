/** The save that is open, and what the player has made of it. */

import type { OpenedSave, SaveChanges, SaveFile } from "../../shared/editor_api.ts";
import type { EditorFile, EditorFileKind } from "../../shared/editor_files.ts";
import { redraw } from "../redraw.ts";
import { statusLine } from "../status_line.ts";
import { changesOf, countOf, type Draft, draftOf, type ItemRow, withChanges } from "./draft.ts";

export interface Session {
  kind: EditorFileKind;
  path: string;
  file: SaveFile;
  opened: OpenedSave;
  /** Step by step, the newest first. */
  drafts: readonly [Draft, ...Draft[]];
}

export const saveState = {
  session: undefined as Session | undefined,
  /** Chosen, but it opens for another account alone. */
  locked: undefined as { file: EditorFile; kind: EditorFileKind } | undefined,
  /** The save that was open before this page. */
  lastName: "",
  /** The list in sight, by its place. */
  list: 0,
  filter: "",
  /** The ids of its rows. */
  selected: new Set<string>(),
  anchor: "",
  /** The player is about to paste codes. */
  isAdding: false,
  /** What became of the file, of the selected items, and of pasted codes. */
  line: statusLine(),
  itemLine: statusLine(),
  addLine: statusLine(),
};

/** Whoever loads the page anew finds his changes when he opens the save again, until he closes the application. */
const KEPT = "zorvEditorChanges";

const keep = (path: string, changes: SaveChanges): void =>
  sessionStorage.setItem(KEPT, JSON.stringify({ path, changes }));

function keptFor(path: string): SaveChanges {
  const kept = JSON.parse(sessionStorage.getItem(KEPT) ?? "{}");
  return kept.path === path ? kept.changes : {};
}

/** Shows a save as it is in its file, with what the player has changed and not saved yet. */
export function begin(session: Omit<Session, "drafts">): void {
  const asStored = draftOf(session.opened);
  const kept = keptFor(session.path);
  const isSame = saveState.session?.path === session.path;
  saveState.session = {
    ...session,
    drafts: countOf(kept) ? [withChanges(asStored, kept), asStored] : [asStored],
  };
  saveState.locked = undefined;
  if (!isSame) Object.assign(saveState, { list: 0, filter: "", isAdding: false, selected: new Set() });
}

/** They are in the file now, or the player wants none of them. */
export const forgetChanges = (): void => keep("", {});

export const changesIn = ({ opened, drafts: [draft] }: Session): SaveChanges => changesOf(opened, draft);

function step(drafts: Session["drafts"]): void {
  const { session, line } = saveState;
  if (!session) return;
  session.drafts = drafts;
  keep(session.path, changesIn(session));
  Object.assign(line, { text: "" });
  redraw();
}

export function edit(change: (draft: Draft) => Draft): void {
  const { drafts } = saveState.session ?? {};
  if (drafts) step([change(drafts[0]), ...drafts]);
}

export function undo(): void {
  const [, before, ...older] = saveState.session?.drafts ?? [];
  if (before) step([before, ...older]);
}

export const rowsInSight = (): readonly ItemRow[] =>
  saveState.session?.drafts[0].lists[saveState.list]?.rows ?? [];

export const selectedRows = (): ItemRow[] => rowsInSight().filter(({ id }) => saveState.selected.has(id));
