/**
 * What the editor's page, in its frame, and the application's page around it say to each other as window messages. The
 * language has messages of its own: see `app/page/language`.
 */

import type { PageMethods } from "../../../shared/page_api.ts";
import type {
  EditorFileKind,
  EditorSaveRequest,
  editorFileOperations,
  TarvEditorPrefs,
} from "./editor_files.ts";
import type { editorHostOperations } from "./editor_host.ts";

type Host = PageMethods<typeof editorFileOperations & typeof editorHostOperations>;
type ReplyOf<Name extends keyof Host> = Awaited<ReturnType<Host[Name]>>;

/** By the name of the request: what goes along, and what the host answers to it. */
export interface EditorRequests {
  loadPrefs: { payload?: undefined; result: ReplyOf<"loadTarvEditorPrefs"> };
  savePrefs: { payload: Partial<TarvEditorPrefs>; result: ReplyOf<"saveTarvEditorPrefs"> };
  /** Both mean a save, unless they say "profile". */
  openFile: { payload?: { kind: EditorFileKind }; result: ReplyOf<"tarvEditorOpenFile"> };
  reopenFile: { payload?: { kind: EditorFileKind }; result: ReplyOf<"tarvEditorReopenFile"> };
  saveFile: { payload: EditorSaveRequest; result: ReplyOf<"tarvEditorSaveFile"> };
  gameState: { payload?: undefined; result: ReplyOf<"tarvEditorGameState"> };
}

export type EditorRequestName = keyof EditorRequests;

/** To the editor. */
export interface EditorReply<Name extends EditorRequestName = EditorRequestName> {
  zorvEditorReply: string | number;
  ok: boolean;
  /** What the host has answered; null when it was not asked. */
  result: EditorRequests[Name]["result"] | null;
  /** For the user; empty when there is nothing to say. */
  message: string;
}

/**
 * From the editor, whenever they change, and when it is asked: the codes of the items at which the user is at work. They
 * are what the application saves or submits. It draws the card of one of `serials`, of which more than
 * `MOST_EDITOR_CODES` count as none: `more` has the others.
 */
export interface EditorCodes {
  zorvEditorCard: { serials: readonly string[]; more: readonly string[] };
  /** The request that this answers. */
  zorvEditorCardReply?: number;
}

export const MOST_EDITOR_CODES = 100;

/**
 * To the editor, once it has loaded: true. When the user does something with its items elsewhere: a number, from 1, of
 * this request's own. Then it answers for those at which he is at work now, once all that he has entered is in them.
 */
export interface EditorCodesRequest {
  zorvEditorCardRequest: true | number;
}

/** From the editor, once it has loaded, and whenever it changes: whether the player has changes that are in no file. */
export interface EditorUnsaved {
  zorvEditorUnsaved: boolean;
}

/**
 * From the editor, once it has loaded, and whenever it changes: the save that the player has before him, with the
 * character in it (empty for a profile, and for what opens for another account alone); null without any.
 */
export interface EditorOpenSave {
  zorvEditorSave: { path: string; character: string } | null;
}

/** To the editor: at this path there is another save now. */
export interface EditorFileChanged {
  zorvEditorFileChanged: string;
}

/** From the editor: the player has called the finder, which the page around it has. */
export interface EditorFinderCall {
  zorvEditorFinder: true;
}

export type EditorViewName = "save" | "build";

/** From the editor, what it shows; to it, what the player has chosen. */
export interface EditorView {
  zorvEditorView: EditorViewName;
}

/** To the editor, once it has loaded, and whenever the player changes it: how the application's pages look. */
export interface EditorLook {
  zorvEditorLook: { textScale: string; isCompact: boolean };
}

/**
 * From the editor: where in its frame it has left room for the card of its item, in pixels; null without any. While it
 * asks the player something, the card would lie over the question.
 */
export interface EditorCardPlace {
  zorvEditorCardPlace: (Record<"left" | "top" | "width" | "height", number> & { isCovered: boolean }) | null;
}
