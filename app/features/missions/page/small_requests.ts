/** Buttons that ask the game something, and change no mission. */

import { html, render } from "lit-html";
import { answerTo } from "../../../page/actions/answers.ts";
import { whileDisabled } from "../../../page/controls/buttons.ts";
import { setLine } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { newestAnswers } from "../../../page/newest_answer.ts";
import { recordsOf, textOf } from "../../../shared/loose_values.ts";
import type { JobName } from "./control_states.ts";
import { drawPanel } from "./draw_panel.ts";
import { askGame, jobs, tellOfJob } from "./jobs.ts";
import { missionTools } from "./panel_state.ts";
import { reportOf } from "./report_rules.ts";

const { missionDlcList, dialogueSkipToggle, dialogueSkipNote } = elementGroup({
  missionDlcList: "ul",
  dialogueSkipToggle: "button",
  dialogueSkipNote: "p",
});

const jobNames: Readonly<Record<string, JobName>> = {
  missionStatusBtn: "mission",
  missionObjectiveStatusBtn: "objective",
  missionPracticeStatus: "practice",
};

export const statusButtons = Object.keys(jobNames)
  .map((id) => `#${id}`)
  .join();

export async function readStatus(button: HTMLElement): Promise<void> {
  const name = jobNames[button.id];
  if (!name) return;
  const channel = jobs[name];
  const answer = answerTo(button);
  answer.tell({ text: "Sending...", isOpen: true });
  const status = await channel.read();
  // A job that the page moves on tells of itself.
  if (!missionTools.missionOperation && channel.adopt(status) && status.id) tellOfJob(name, status);
  answer.tell(reportOf(status));
  drawPanel();
}

interface LobbyAccess {
  ok?: boolean;
  message?: string;
  packs?: { title?: string; allowed?: boolean; reason?: string }[];
}

const NOT_REMOVED =
  "Players listed lack access according to the game. They can enable their content or leave the lobby before you start a DLC-only run. Nobody is removed automatically.";

export async function checkAccess(button: HTMLElement): Promise<void> {
  const answer = answerTo(button);
  answer.tell({ text: "Sending...", isOpen: true });
  const { ok, message, packs } = await askGame<LobbyAccess>("mission_dlc_status");
  const rows = recordsOf(packs).map(
    ({ title, allowed, reason }) => html`<li>
      <span data-i18n-skip>${title}</span>
      ${
        allowed
          ? html`<span class="ok">all players have access</span>`
          : html`<span class="warning" data-i18n-skip>${reason}</span>`
      }
    </li>`,
  );
  render(ok === true ? rows : [], missionDlcList);
  if (ok !== true) return answer.tell({ text: textOf(message), kind: "warning" });
  const isLacking = recordsOf(packs).some(({ allowed }) => !allowed);
  answer.tell(isLacking ? { text: NOT_REMOVED, kind: "warning" } : { text: "Done.", kind: "ok" });
}

const SKIP_UNKNOWN = "Dialogue skip status unavailable. Check again before toggling.";

interface DialogueSkip {
  enabled?: unknown;
  message?: string;
}

const askSkip = (action: "dialogue_skip_toggle" | "dialogue_skip_status"): Promise<DialogueSkip> =>
  askGame("quick_menu_action", { action });

function showDialogueSkip({ enabled, message }: DialogueSkip): void {
  if (typeof enabled === "boolean") {
    dialogueSkipToggle.ariaPressed = String(enabled);
    dialogueSkipToggle.classList.toggle("is-on", enabled);
    setLine(dialogueSkipToggle, `Dialogue skip: ${enabled ? "on" : "off"}`);
  }
  setLine(dialogueSkipNote, textOf(message) || SKIP_UNKNOWN);
}

/** A click counts for more than the answer to what the page has asked before it. */
const reviews = newestAnswers();

export async function askDialogueSkip(action: Parameters<typeof askSkip>[0]): Promise<void> {
  reviews.drop();
  showDialogueSkip(await whileDisabled([dialogueSkipToggle], () => askSkip(action)));
}

/** It may be on since before this page was there. A game that has been started anew no longer skips any. */
export async function reviewDialogueSkip(): Promise<void> {
  const told = await reviews.wait(askSkip("dialogue_skip_status"));
  const isShownOn = dialogueSkipToggle.ariaPressed === "true";
  if (told?.enabled === true || (told && isShownOn)) showDialogueSkip(told);
}
