/** The save that is open, and what the player has made of it. */

import type { OpenedSave, SaveChanges, SaveFile } from "../../shared/editor_api.ts";
import type { EditorFile, EditorFileKind } from "../../shared/editor_files.ts";
import type { EditorOpenSave } from "../../shared/editor_messages.ts";
import { drawWaiting } from "../redraw.ts";
import { statusLine, tell } from "../status_line.ts";
import { changesOf, countOf, type Draft, draftOf, type ItemRow, rowsOf, withChanges } from "./draft.ts";

export interface Session {
  kind: EditorFileKind;
  path: string;
  file: SaveFile;
  opened: OpenedSave;
  /** What its file holds. */
  stored: Draft;
  /** Step by step, the newest first. */
  drafts: readonly [Draft, ...Draft[]];
}

export const saveState = {
  session: undefined as Session | undefined,
  /** Chosen, but it opens for another account alone. */
  locked: undefined as { file: EditorFile; kind: EditorFileKind } | undefined,
  /** The files that were opened last. */
  lastPaths: { save: "", profile: "" } as Record<EditorFileKind, string>,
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

let kept: { path: string; changes: SaveChanges } = JSON.parse(
  sessionStorage.getItem(KEPT) ?? '{"path":"","changes":{}}',
);

export function keep(path: string, changes: SaveChanges): void {
  kept = { path, changes };
  sessionStorage.setItem(KEPT, JSON.stringify(kept));
}

/** Something would be lost with the window. */
export const isUnsaved = (): boolean => countOf(kept.changes) > 0;

/** What the player has before him. */
export function openSave(): EditorOpenSave["zorvEditorSave"] {
  const { session, locked } = saveState;
  if (session) return { path: session.path, character: session.opened.character.name };
  return locked ? { path: locked.file.path, character: "" } : null;
}

export const isKept = (path: string): boolean => kept.path === path;

const keptFor = (path: string): SaveChanges => (isKept(path) ? kept.changes : {});

/** Shows a save as it is in its file, with what the player has changed and not saved yet. */
export function begin(session: Omit<Session, "stored" | "drafts">, changes = keptFor(session.path)): void {
  const { path, kind } = session;
  const stored = draftOf(session.opened);
  const isSame = saveState.session?.path === path;
  const selectedBefore = new Map(selectedRows().map(({ id, code }) => [id, code]));
  saveState.session = {
    ...session,
    stored,
    drafts: countOf(changes) ? [withChanges(stored, changes), stored] : [stored],
  };
  keep(path, changesIn(saveState.session));
  saveState.lastPaths[kind] = path;
  saveState.locked = undefined;
  tell(saveState.itemLine, "");
  if (!isSame) Object.assign(saveState, { list: 0, filter: "", isAdding: false, selected: new Set() });
  // The game may have put other items in their places, and new ones have got theirs.
  const now = new Map(allRows().map(({ id, code }) => [id, code]));
  if ([...selectedBefore].some(([id, code]) => now.get(id) !== code)) saveState.selected = new Set();
}

export const changesIn = ({ stored, drafts: [draft] }: Session): SaveChanges => changesOf(stored, draft);

function step(drafts: Session["drafts"]): void {
  const { session, line, itemLine } = saveState;
  if (!session) return;
  session.drafts = drafts;
  keep(session.path, changesIn(session));
  for (const told of [line, itemLine]) tell(told, "");
}

/** What changes nothing is no step: Undo would seem to do nothing. */
export function edit(change: (draft: Draft) => Draft): void {
  const { drafts } = saveState.session ?? {};
  if (!drafts) return;
  const next = change(drafts[0]);
  if (countOf(changesOf(drafts[0], next))) step([next, ...drafts]);
}

export function undo(): void {
  drawWaiting();
  const [, before, ...older] = saveState.session?.drafts ?? [];
  if (before) step([before, ...older]);
}

export const rowsInSight = (): readonly ItemRow[] =>
  saveState.session?.drafts[0].lists[saveState.list]?.rows ?? [];

export const allRows = (): ItemRow[] => (saveState.session ? rowsOf(saveState.session.drafts[0]) : []);

export const selectedRows = ({ selected }: Pick<typeof saveState, "selected"> = saveState): ItemRow[] =>
  allRows().filter(({ id }) => selected.has(id));
