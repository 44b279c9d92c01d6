import { html, type TemplateResult } from "lit-html";
import { ref } from "lit-html/directives/ref.js";
import { messageOf } from "../../../shared/errors.ts";
import { redraw } from "./redraw.ts";
import { isSilent } from "./service.ts";

/** Says what became of the last click near it. */
export interface StatusLine {
  text: string;
  kind: "" | "ok" | "warning" | "bad";
  /** What was done can be taken back. */
  undo: (() => void) | undefined;
  isBusy: boolean;
  place: Element | undefined;
}

export const statusLine = (): StatusLine => ({
  text: "",
  kind: "",
  undo: undefined,
  isBusy: false,
  place: undefined,
});

export function tell(
  line: StatusLine,
  text: string,
  kind: StatusLine["kind"] = "",
  undo?: StatusLine["undo"],
): void {
  Object.assign(line, { text, kind, undo });
  redraw();
}

const SILENT =
  "The editor has not answered yet. If that goes on, press “Reload”: your changes to the save are kept.";
const LOOK_MS = 1000;

function tellSilence(line: StatusLine, isNow: boolean): void {
  if (isNow === (line.text === SILENT)) return;
  if (isNow) tell(line, SILENT, "warning");
  else tell(line, "");
}

/** What the action throws is the reason that the player reads. False when it has failed. */
export async function attempt(line: StatusLine, action: () => Promise<unknown>): Promise<boolean> {
  const looks = setInterval(() => tellSilence(line, isSilent()), LOOK_MS);
  try {
    await action();
    tellSilence(line, false);
    return true;
  } catch (error) {
    tell(line, messageOf(error), "bad");
    return false;
  } finally {
    clearInterval(looks);
  }
}

/** What the player has entered into fields, as long as it is on its way into the item. */
let entered: Promise<unknown> = Promise.resolve();

/**
 * For what follows a field. One entry comes after the other, and whatever the player presses next is meant with all of
 * them. False when it has failed.
 */
export async function enter(line: StatusLine, action: () => Promise<unknown>): Promise<boolean> {
  const own = entered.then(action, action);
  const all = Promise.all([entered, own]);
  entered = all;
  all
    .catch(() => {})
    .then(() => {
      if (entered === all) entered = Promise.resolve();
    });
  return attempt(line, () => own);
}

/** For what is pressed outside of this page, before all that is pressed later. What can't be entered is told here. */
export const onceEntered = (action: () => void): Promise<void> => entered.then(action, action);

/** For what is pressed, and must not be begun twice. Until it is done, no button that uses this line can be pressed. */
export async function run(line: StatusLine, working: string, action: () => Promise<unknown>): Promise<void> {
  if (line.isBusy) return;
  const pressed = document.activeElement as HTMLElement;
  line.isBusy = true;
  tell(line, working);
  await attempt(line, async () => {
    await entered;
    tell(line, working);
    line.place?.scrollIntoView({ block: "nearest" });
    await action();
  });
  line.isBusy = false;
  redraw();
  // While the page rests, nothing on it has the focus. Whoever works with the keys goes on where he was.
  requestAnimationFrame(() => {
    if (document.hasFocus() && document.activeElement === document.body)
      pressed.focus({ preventScroll: true });
  });
}

/** For a button that has done its work at once, and may still be there for the second click of a double click. */
export const once =
  (action: () => unknown) =>
  ({ detail }: MouseEvent): void => {
    if (detail < 2) action();
  };

export function drawLine(line: StatusLine): TemplateResult {
  const { text, kind, undo } = line;
  const place = ref((element) => {
    line.place = element;
  });
  return html`<p ${place} class="line ${kind}" role="status">
    <span>${text}</span> ${undo ? html`<button class="plain" @click=${once(undo)}>Undo</button>` : ""}
  </p>`;
}
