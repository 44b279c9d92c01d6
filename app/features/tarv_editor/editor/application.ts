/** The editor stands in a frame of the application, which has the player's files and shows cards of his items. */

import {
  type EditorCodes,
  type EditorCodesRequest,
  type EditorFileChanged,
  type EditorReply,
  type EditorRequestName,
  type EditorRequests,
  type EditorUnsaved,
  MOST_EDITOR_CODES,
} from "../shared/editor_messages.ts";

const APP_ORIGIN = "https://app.zorv.localhost";

const waiting = new Map<unknown, (reply: EditorReply<never>) => void>();
let lastId = 0;

type Done<Name extends EditorRequestName> = Exclude<EditorRequests[Name]["result"], { ok: false }>;

/** Gives nothing when the player closes the dialog, for which he may take his time. Fails with the reason. */
export async function askApplication<Name extends EditorRequestName>(
  name: Name,
  payload: EditorRequests[Name]["payload"],
): Promise<Done<Name> | undefined> {
  const id = ++lastId;
  parent.postMessage({ zorvEditorRequest: name, id, payload }, APP_ORIGIN);
  const { ok, result, message } = await new Promise<EditorReply<Name>>((resolve) => waiting.set(id, resolve));
  if (ok && result) return result as Done<Name>;
  if (result && "canceled" in result) return undefined;
  throw new Error(message || "The application gave no reason.");
}

let shown: readonly string[] = [];

function tellCodes(): void {
  const message: EditorCodes = { zorvEditorCard: { serials: shown.slice(0, MOST_EDITOR_CODES) } };
  parent.postMessage(message, APP_ORIGIN);
}

/** The items at which the player is at work. */
export function showCards(codes: readonly string[]): void {
  if (codes.join() === shown.join()) return;
  shown = codes;
  tellCodes();
}

let isUnsaved: boolean | undefined;

/** The application asks before it closes. */
export function tellUnsaved(now: boolean): void {
  if (now === isUnsaved) return;
  isUnsaved = now;
  parent.postMessage({ zorvEditorUnsaved: now } satisfies EditorUnsaved, APP_ORIGIN);
}

type Heard = Partial<EditorCodesRequest & EditorFileChanged & EditorReply<never>>;

export function wireApplication(openAgain: (path: string) => unknown): void {
  window.addEventListener("message", ({ source, origin, data }: MessageEvent<Heard | null>) => {
    if (source !== parent || origin !== APP_ORIGIN) return;
    if (data?.zorvEditorCardRequest) tellCodes();
    if (data?.zorvEditorFileChanged) openAgain(data.zorvEditorFileChanged);
    const answer = waiting.get(data?.zorvEditorReply);
    waiting.delete(data?.zorvEditorReply);
    answer?.(data as EditorReply<never>);
  });
}
