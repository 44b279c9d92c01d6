/**
 * What would be lost with the page. The browser asks before the window closes; whatever else ends the page finds here
 * what it has to ask first.
 */

import { askPlayer, type Question } from "./actions/dialogs.ts";
import { allSaved } from "./kept/held_file.ts";
import { handOnUnstored } from "./kept/page_storage.ts";
import { continueVisit } from "./notices/notices.ts";

const TEXTS = {
  editor: "Your changes in the Tarv Editor are not saved.",
  commands: "Your commands have not reached everybody yet.",
  submission: "Your code is still being submitted: its edit link would be lost.",
};
const TYPED = "What you have typed is not kept.";

/** Of the window's session: the editor's changes outlive a page that is loaded anew, also before it is opened again. */
const UNSAVED = "zorv.editorUnsaved";

/** By whatever would be lost. */
const losses = new Map<unknown, keyof typeof TEXTS>();

/** What the player himself has typed into. */
const typed = new Set<HTMLTextAreaElement>();

const ask = (event: Event): void => event.preventDefault();

/** As long as nothing would be lost, a page that has stopped answering can be closed at once. */
function follow(): void {
  if (losses.size) globalThis.addEventListener?.("beforeunload", ask);
  else globalThis.removeEventListener?.("beforeunload", ask);
}

export function noteUnsavedEditor(isUnsaved: boolean): void {
  if (isUnsaved) losses.set(UNSAVED, "editor");
  else losses.delete(UNSAVED);
  sessionStorage.setItem(UNSAVED, String(isUnsaved));
  follow();
}

function noteUntil<Result>(isOver: Promise<Result>, loss: keyof typeof TEXTS): Promise<Result> {
  losses.set(isOver, loss);
  follow();
  const forget = () => {
    losses.delete(isOver);
    follow();
  };
  isOver.then(forget, forget);
  return isOver;
}

/** Without the page, nobody would send these commands. Gives back what it was given. */
export const noteCommands = <Result>(sent: Promise<Result>): Promise<Result> => noteUntil(sent, "commands");

/** The site tells the page alone where the player may change his entry. Gives back what it was given. */
export const noteSubmission = <Result>(sent: Promise<Result>): Promise<Result> =>
  noteUntil(sent, "submission");

export function wireClosing(): void {
  if (sessionStorage.getItem(UNSAVED) === "true") noteUnsavedEditor(true);
  const note = ({ target, isTrusted }: Event) => {
    if (isTrusted && target instanceof HTMLTextAreaElement && !target.closest("[data-kept]"))
      typed.add(target);
  };
  window.addEventListener("input", note, true);
  window.addEventListener(
    "zorv-value-changed",
    ({ target }) => typed.delete(target as HTMLTextAreaElement),
    true,
  );
}

const hasTyped = (): boolean => [...typed].some(({ value }) => value.trim());

/** For the player, a paragraph each. */
export function lostWith(end: "page" | "window"): string[] {
  const lost = new Set(losses.values());
  if (end === "page") lost.delete("editor");
  return [...[...lost].map((loss) => TEXTS[loss]), ...(hasTyped() ? [TYPED] : [])];
}

/** The page comes back at once, unless the player would rather keep what is lost with it. */
export async function loadAnew(
  question: Pick<Question, "title" | "confirm">,
  prepare = () => {},
): Promise<void> {
  const lost = lostWith("page");
  if (lost.length && !(await askPlayer({ ...question, text: lost.join("\n\n") }))) return;
  // That takes a moment where the disk is slow, or a virus scanner has the file.
  await allSaved();
  prepare();
  continueVisit();
  handOnUnstored();
  window.removeEventListener("beforeunload", ask);
  location.reload();
}
