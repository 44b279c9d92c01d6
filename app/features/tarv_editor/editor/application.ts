/** The editor stands in a frame of the application, which has the player's files and shows cards of his items. */

import { isFinderKey } from "../../../page/finder/finder_key.ts";
import {
  type EditorCardPlace,
  type EditorCodes,
  type EditorCodesRequest,
  type EditorFileChanged,
  type EditorFinderCall,
  type EditorLook,
  type EditorOpenSave,
  type EditorReply,
  type EditorRequestName,
  type EditorRequests,
  type EditorUnsaved,
  type EditorView,
  type EditorViewName,
  MOST_EDITOR_CODES,
} from "../shared/editor_messages.ts";
import { onceEntered } from "./status_line.ts";

export const APP_ORIGIN = "https://app.zorv.localhost";

/** Nothing is written yet. */
export class OwnPlaceChosen extends Error {}

const waiting = new Map<unknown, (reply: EditorReply<never>) => void>();

type Done<Name extends EditorRequestName> = Exclude<EditorRequests[Name]["result"], { ok: false }>;

/** Gives nothing when the player closes the dialog, for which he may take his time. Fails with the reason. */
export async function askApplication<Name extends EditorRequestName>(
  name: Name,
  payload: EditorRequests[Name]["payload"],
): Promise<Done<Name> | undefined> {
  // What a page has asked for that is gone by now, such as a dialog, is answered to this one.
  const id = crypto.randomUUID();
  parent.postMessage({ zorvEditorRequest: name, id, payload }, APP_ORIGIN);
  const { ok, result, message } = await new Promise<EditorReply<Name>>((resolve) => waiting.set(id, resolve));
  if (ok && result) return result as Done<Name>;
  if (result && "canceled" in result) return undefined;
  if (result && "isOwnPlace" in result) throw new OwnPlaceChosen();
  throw new Error(message || "The application gave no reason.");
}

let shown: readonly string[] = [];

function tellCodes(codes: readonly string[], reply: Omit<EditorCodes, "zorvEditorCard"> = {}): void {
  const [serials, more] = [codes.slice(0, MOST_EDITOR_CODES), codes.slice(MOST_EDITOR_CODES)];
  const message: EditorCodes = { zorvEditorCard: { serials, more }, ...reply };
  parent.postMessage(message, APP_ORIGIN);
}

/** The items at which the player is at work. */
export function showCards(codes: readonly string[]): void {
  if (codes.join() === shown.join()) return;
  shown = codes;
  tellCodes(codes);
}

/** The newest of each kind. */
const told = new Map<string, string>();

/** What the application has heard before is no news. */
export function tellNews(news: EditorUnsaved | EditorOpenSave | EditorView | EditorCardPlace): void {
  const kind = Object.keys(news).join();
  const text = JSON.stringify(news);
  if (told.get(kind) === text) return;
  told.set(kind, text);
  parent.postMessage(news, APP_ORIGIN);
}

/** The application draws the item's card where the page has room for it. */
export function tellCardPlace(): void {
  const place = document.querySelector(".card-place")?.getBoundingClientRect();
  const { left = 0, top = 0, width = 0, height = 0 } = place ?? {};
  const isCovered = document.querySelector("dialog[open]") !== null;
  tellNews({ zorvEditorCardPlace: width ? { left, top, width, height, isCovered } : null });
}

function takeLook({ textScale, isCompact }: EditorLook["zorvEditorLook"]): void {
  document.documentElement.style.setProperty("--zorv-text-scale", textScale);
  document.body.classList.toggle("zorv-density-compact", isCompact);
  tellCardPlace();
}

type Heard = Partial<EditorCodesRequest & EditorFileChanged & EditorView & EditorLook & EditorReply<never>>;

interface Wishes {
  /** What `showCards` would get now: gives it as it is once asked for. */
  codesOf(): () => readonly string[];
  openAgain(path: string): unknown;
  show(view: EditorViewName): unknown;
}

function callFinder(event: KeyboardEvent): void {
  if (!isFinderKey(event)) return;
  event.preventDefault();
  const message: EditorFinderCall = { zorvEditorFinder: true };
  parent.postMessage(message, APP_ORIGIN);
}

export function wireApplication({ codesOf, openAgain, show }: Wishes): void {
  window.addEventListener("keydown", callFinder);
  window.addEventListener("message", ({ source, origin, data }: MessageEvent<Heard | null>) => {
    if (source !== parent || origin !== APP_ORIGIN) return;
    const request = data?.zorvEditorCardRequest;
    if (request === true) tellCodes(shown);
    else if (request) {
      const codesNow = codesOf();
      void onceEntered(() => tellCodes(codesNow(), { zorvEditorCardReply: request }));
    }
    if (data?.zorvEditorFileChanged) openAgain(data.zorvEditorFileChanged);
    if (data?.zorvEditorView) show(data.zorvEditorView);
    if (data?.zorvEditorLook) takeLook(data.zorvEditorLook);
    const answer = waiting.get(data?.zorvEditorReply);
    waiting.delete(data?.zorvEditorReply);
    answer?.(data as EditorReply<never>);
  });
}
