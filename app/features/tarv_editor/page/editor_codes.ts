/** The codes of the items at which the player is at work in the editor, as its page has last told them. */

import { isItemSerial, LONGEST_SENT } from "../../../shared/item_serial.ts";
import { createListeners } from "../../../shared/listeners.ts";
import { recordOf } from "../../../shared/loose_values.ts";
import { type EditorCodes, MOST_EDITOR_CODES } from "../shared/editor_messages.ts";
import { isFromEditor, tellEditor } from "./editor_window.ts";
import { editorFrame } from "./load_editor.ts";

/** Of a shorter one, the application draws none beside the editor. */
const SHORTEST_WITH_CARD = 20;

let codes: readonly string[] = [];

const listeners = createListeners<"codes">();
export const onEditorCodes = (listener: () => void) => listeners.on("codes", listener);

/** Empty as long as the editor is closed. */
export const collectEditorSerials = (): readonly string[] => codes;

/** Another page in the frame may know of no requests but the first: what it has told is all that there is. */
let answersRequests = false;

let lastRequest = 0;
const asked = new Map<unknown, (codes: readonly string[]) => void>();

/** For what is done with them: what the player has just entered there counts. */
export async function editorSerialsNow(): Promise<readonly string[]> {
  // A closed editor would give no answer.
  if (!codes.length || !answersRequests) return codes;
  tellEditor({ zorvEditorCardRequest: ++lastRequest });
  return new Promise((resolve) => asked.set(lastRequest, resolve));
}

/** Of however many, the player chooses one among so few. */
export const withCard = (codes: readonly string[]): string[] =>
  codes.filter(({ length }) => length >= SHORTEST_WITH_CARD).slice(0, MOST_EDITOR_CODES);

function take(told: readonly string[]): void {
  codes = told;
  listeners.tell("codes");
}

/** The different codes of a message; undefined for one that is none. */
export function codesTold(message: unknown): string[] | undefined {
  const { serials, more } = recordOf(recordOf(message).zorvEditorCard);
  if (!Array.isArray(serials) || serials.length > MOST_EDITOR_CODES) return undefined;
  const isCode = (code: unknown): code is string =>
    typeof code === "string" && code.length <= LONGEST_SENT && isItemSerial(code);
  return [...new Set([...serials, ...(Array.isArray(more) ? more : [])].filter(isCode))];
}

export function wireEditorCodes(): void {
  window.addEventListener("message", (event: MessageEvent<unknown>) => {
    const told = isFromEditor(event) ? codesTold(event.data) : undefined;
    if (!told) return;
    const { zorvEditorCard, zorvEditorCardReply: request } = event.data as EditorCodes;
    answersRequests = "more" in zorvEditorCard;
    if (request) {
      asked.get(request)?.(told);
      asked.delete(request);
    } else if (told.join() !== codes.join()) take(told);
  });
  editorFrame.addEventListener("load", () => {
    take([]);
    tellEditor({ zorvEditorCardRequest: true });
  });
}
