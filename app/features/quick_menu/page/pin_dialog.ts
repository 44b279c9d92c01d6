/** Asks where in the Quick Menu a command goes. */

import { humanActionLabel } from "../../../page/actions/action_label.ts";
import type { Answer } from "../../../page/actions/answers.ts";
import { appendActivity } from "../../../page/activity/activity_log.ts";
import { onClick } from "../../../page/controls/clicks.ts";
import { getInt, getValue } from "../../../page/controls/fields.ts";
import { setLine, setTexts } from "../../../page/controls/lines.ts";
import { setRows } from "../../../page/controls/list_rows.ts";
import { elementGroup } from "../../../page/elements.ts";
import type { Payload } from "../../../page/game/bridge_action.ts";
import { stableFingerprint } from "../../../page/game/poll_coordinator.ts";
import { newestAnswers } from "../../../page/newest_answer.ts";
import { openPanel } from "../../../page/reveal.ts";
import { stateSlice } from "../../../page/state.ts";
import { isForNamedPlayer } from "../../../shared/named_player_commands.ts";
import {
  aboutMenu,
  assignSlot,
  commandName,
  menuState,
  readMenu,
  selectSlot,
  slotsToCome,
} from "./held_menu.ts";
import { LONGEST_LABEL, labelOf, limitsOf, type Slot } from "./menu.ts";

/** Long enough to read that it worked. */
const CLOSE_MS = 350;

/** A busy game must not hold the dialog up. */
const FRESH_MENU_MS = 1000;

const {
  quickMenuAddModal,
  quickMenuAddForm,
  quickMenuAddTitle,
  quickMenuAddDescription,
  quickMenuAddPage,
  quickMenuAddSlot,
  quickMenuAddLabel,
  quickMenuAddStatus,
  quickMenuAddConfirmBtn,
} = elementGroup({
  quickMenuAddModal: "dialog",
  quickMenuAddForm: "form",
  quickMenuAddTitle: "h2",
  quickMenuAddDescription: "p",
  quickMenuAddPage: "select",
  quickMenuAddSlot: "select",
  quickMenuAddLabel: "input",
  quickMenuAddStatus: "p",
  quickMenuAddConfirmBtn: "button",
});

const WHOEVER_IS_NAMED = "It keeps no player: it reaches whoever is the named player when you use it.";

const dialogState = stateSlice({
  /** With the values that the page's controls had when the player chose it. */
  quickMenuPendingAdd: null as { action: string; commandPayload: Payload } | null,
});

const openings = newestAnswers();

export async function openPinDialog(
  action: string,
  commandPayload: Payload = {},
  suggestedLabel = "",
): Promise<void> {
  // Slots that were filled in the game meanwhile must not be offered as empty.
  const reading = readMenu();
  const isReady = menuState.quickMenuSnapshot
    ? Promise.race([reading, new Promise((resolve) => setTimeout(resolve, FRESH_MENU_MS))])
    : reading;
  // By then, the player may have chosen another command.
  if (!(await openings.wait(isReady.then(() => true)))) return;
  const { quickMenuSnapshot: menu } = menuState;
  if (!menu?.catalog?.[action]) {
    openPanel("qm-slots");
    const problem = `Quick Menu bridge is offline or ${action} is not assignable.`;
    const text = `${problem} Open ★ Quick Menu after the game is in-world.`;
    return aboutMenu.tell({ text, kind: "warning" });
  }
  dialogState.quickMenuPendingAdd = { action, commandPayload };

  const pages = Array.from({ length: limitsOf(menu).maxPages }, (_, page) => page);
  setRows(
    quickMenuAddPage,
    pages.map((page) => ({ value: String(page), text: `Page ${page + 1}` })),
  );
  quickMenuAddPage.value = String(menuState.quickMenuPage);
  showSlots();

  const label = suggestedLabel || commandName(action) || humanActionLabel(action);
  quickMenuAddTitle.textContent = `Add ${label} to Quick Menu`;
  const described = `Pin ${label} with the current settings.`;
  const isForWhoeverIsNamed = isForNamedPlayer({ action, payload: commandPayload });
  setTexts(quickMenuAddDescription, isForWhoeverIsNamed ? [described, WHOEVER_IS_NAMED] : [described], "");
  quickMenuAddLabel.value = label.trim().slice(0, LONGEST_LABEL);
  setLine(quickMenuAddStatus, "Choose a page and slot.");
  quickMenuAddConfirmBtn.disabled = false;
  quickMenuAddModal.showModal();
}

const chosenPage = (): number => getInt(quickMenuAddPage, { min: 0, max: Infinity, fallback: 0 });

/** As its rows say. */
let offered: readonly (Slot | null)[] = [];

function showSlots(): void {
  const menu = menuState.quickMenuSnapshot;
  if (!menu) return;
  offered = slotsToCome(chosenPage());
  const rows = offered.map((slot, at) => ({
    value: String(at),
    text: `Slot ${at + 1} — ${slot ? `replace ${labelOf(menu, slot)}` : "empty"}`,
  }));
  setRows(quickMenuAddSlot, rows);
  const empty = offered.indexOf(null);
  if (empty >= 0) quickMenuAddSlot.value = String(empty);
}

async function confirm(): Promise<void> {
  const pending = dialogState.quickMenuPendingAdd;
  if (!pending) return;
  const { action, commandPayload: payload } = pending;
  const [page, slot] = [chosenPage(), Number(quickMenuAddSlot.value)];
  const place = `page ${page + 1}, slot ${slot + 1}`;
  setLine(quickMenuAddStatus, "Saving to the in-game Quick Menu...");
  quickMenuAddConfirmBtn.disabled = true;
  const customLabel = getValue(quickMenuAddLabel);
  const before = offered[slot];
  const assignment = { page, slot, before, action, customLabel, payload };
  // The player may have closed it by himself, and be at another command by now.
  const isOpen = () => dialogState.quickMenuPendingAdd === pending;
  const answer: Answer = {
    tell(told) {
      aboutMenu.tell(told);
      if (told.isOpen && isOpen()) setLine(quickMenuAddStatus, told.text, told.kind);
    },
  };
  const { ok, message } = await assignSlot(assignment, answer);
  if (ok) appendActivity(`Quick Menu: added ${action} to ${place}.`);
  // The slot was filled in the game: a second quick click goes to another one.
  else if (isOpen() && stableFingerprint(slotsToCome(page)[slot]) !== stableFingerprint(before)) showSlots();
  if (!isOpen()) return;
  setLine(quickMenuAddStatus, message, ok ? "ok" : "warning");
  quickMenuAddConfirmBtn.disabled = ok;
  if (!ok) return;
  selectSlot(page, slot);
  setTimeout(() => {
    if (!isOpen()) return;
    openEditor();
    const text = `Pinned ${customLabel || commandName(action) || action} to ${place}.`;
    aboutMenu.tell({ text, kind: "ok" });
  }, CLOSE_MS);
}

function openEditor(): void {
  quickMenuAddModal.close();
  openPanel("qm-slots");
}

export function wirePinDialog(): void {
  quickMenuAddPage.addEventListener("change", showSlots);
  quickMenuAddForm.addEventListener("submit", () => void confirm());
  quickMenuAddModal.addEventListener("close", () => {
    dialogState.quickMenuPendingAdd = null;
  });
  onClick("#quickMenuAddCloseBtn", () => quickMenuAddModal.close());
  onClick("#quickMenuAddOpenEditorBtn", openEditor);
}
