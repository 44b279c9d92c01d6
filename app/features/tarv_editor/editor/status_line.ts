import { html, type TemplateResult } from "lit-html";
import { messageOf } from "../../../shared/errors.ts";
import { redraw } from "./redraw.ts";

/** Says what became of the last click near it. */
export interface StatusLine {
  text: string;
  kind: "" | "ok" | "warning" | "bad";
  isBusy: boolean;
}

export const statusLine = (): StatusLine => ({ text: "", kind: "", isBusy: false });

export function tell(line: StatusLine, text: string, kind: StatusLine["kind"] = ""): void {
  Object.assign(line, { text, kind });
  redraw();
}

/** What the action throws is the reason that the player reads. */
export async function attempt(line: StatusLine, action: () => Promise<unknown>): Promise<void> {
  try {
    await action();
  } catch (error) {
    tell(line, messageOf(error), "bad");
  }
}

/** The same for what must not be begun twice. */
export async function run(line: StatusLine, working: string, action: () => Promise<unknown>): Promise<void> {
  if (line.isBusy) return;
  line.isBusy = true;
  tell(line, working);
  await attempt(line, action);
  line.isBusy = false;
  redraw();
}

export const drawLine = ({ text, kind }: StatusLine): TemplateResult =>
  html`<p class="line ${kind}" role="status">${text}</p>`;
