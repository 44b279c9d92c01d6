/** The slots of the Quick Menu, a page at a time, and the one that the player edits. */

import { html, nothing, render } from "lit-html";
import type { Answer } from "../../../page/actions/answers.ts";
import { pins } from "../../../page/actions/pins.ts";
import { onClick } from "../../../page/controls/clicks.ts";
import { getValue } from "../../../page/controls/fields.ts";
import { setLine } from "../../../page/controls/lines.ts";
import { setRows } from "../../../page/controls/list_rows.ts";
import { elementGroup } from "../../../page/elements.ts";
import type { Payload } from "../../../page/game/bridge_action.ts";
import { movementPin } from "../../movement/page/index.ts";
import {
  assignSlot,
  changeSlots,
  commandName,
  loadMenu,
  menuState,
  onMenuChanged,
  onMenuClick,
  onSlotsClick,
  selectSlot,
  slotsToCome,
} from "./held_menu.ts";
import { labelOf, limitsOf, type Slot, slotsOf } from "./menu.ts";

const {
  quickMenuPageTabs,
  quickMenuPageTitle,
  quickMenuPageSummary,
  quickMenuSlotGrid,
  quickMenuSelectedSummary,
  quickMenuActionSelect,
  quickMenuCustomLabel,
} = elementGroup({
  quickMenuPageTabs: "fieldset",
  quickMenuPageTitle: "h3",
  quickMenuPageSummary: "p",
  quickMenuSlotGrid: "div",
  quickMenuSelectedSummary: "p",
  quickMenuActionSelect: "select",
  quickMenuCustomLabel: "input",
});

function draw(): void {
  const { quickMenuSnapshot: menu, quickMenuPage: page, quickMenuSelectedSlot: selected } = menuState;
  const isEdited = menuState.quickMenuEditedAt > 0;
  if (!menu) return;
  const { maxPages, gridCols } = limitsOf(menu);
  const slots = slotsOf(menu, page);
  const filled = slots.filter(Boolean).length;

  const tabs = Array.from({ length: maxPages }, (_, at) => tabRow(at, at === page));
  render(tabs, quickMenuPageTabs);
  quickMenuPageTitle.textContent = `Page ${page + 1}`;
  quickMenuPageSummary.textContent = `${filled} / ${slots.length} assigned`;
  quickMenuSlotGrid.style.setProperty("--columns", String(gridCols));
  render(
    slots.map((slot, at) => slotRow(at, slot, slot && labelOf(menu, slot), at === selected)),
    quickMenuSlotGrid,
  );

  const commands = Array.isArray(menu.assignable_actions) ? menu.assignable_actions : [];
  const rows = commands.map((action) => ({ value: action, text: menu.catalog?.[action]?.basic || action }));
  setRows(quickMenuActionSelect, rows);
  const slot = slots[selected] ?? null;
  const place = `Page ${page + 1}, slot ${selected + 1}`;
  const content = isEdited ? "editing…" : slot ? labelOf(menu, slot) : "empty";
  setLine(quickMenuSelectedSummary, `${place}: ${content}`);
  if (isEdited) return;
  if (slot) quickMenuActionSelect.value = slot.action;
  showLabel(slot);
}

/** What the player types there is no longer its default. */
function showLabel(slot: Slot | null): void {
  quickMenuCustomLabel.defaultValue = slot?.custom_label ?? "";
  quickMenuCustomLabel.value = quickMenuCustomLabel.defaultValue;
}

/** Under the name of its last command, a slot would do what nobody expects of it. A new name stays. */
function renameWithCommand(): void {
  const { quickMenuSnapshot: menu, quickMenuPage: page, quickMenuSelectedSlot: selected } = menuState;
  if (!menu || quickMenuCustomLabel.value !== quickMenuCustomLabel.defaultValue) return;
  const slot = slotsOf(menu, page)[selected] ?? null;
  showLabel(slot?.action === quickMenuActionSelect.value ? slot : null);
}

const tabRow = (page: number, isShown: boolean) =>
  html`<button data-quick-menu-page=${page} class=${isShown ? "active" : ""} aria-pressed=${isShown}>
    Page ${page + 1}
  </button>`;

/** Below a name that it has been given. */
function doingOf({ action }: Slot, label: string | null) {
  const command = commandName(action) || action;
  return command === label ? nothing : html` <small>${command}</small>`;
}

const slotRow = (at: number, slot: Slot | null, label: string | null, isSelected: boolean) =>
  html`<button
    class="quick-menu-slot ${slot ? "" : "empty"} ${isSelected ? "selected" : ""}"
    data-quick-menu-slot=${at}
    aria-pressed=${isSelected}
    title=${slot ? nothing : "Empty — use + QM on other tabs"}
  >
    <span class="quiet">${at + 1}</span>
    ${slot ? html`<span data-i18n-skip>${label}${doingOf(slot, label)}</span>` : html`<span>+ Assign</span>`}
  </button>`;

/** These take the values of their controls along; any other command is stored as the game runs it by itself. */
const WITH_VALUES: ReadonlySet<string> = new Set([
  "give_currency",
  "set_level",
  "set_backpack_bank_selected",
  "set_backpack_bank_all",
  "rarity_apply",
  "movement_apply_all",
  "movement_set_time",
  "movement_infinite_jump_toggle",
  "movement_infinite_jump_selected_on",
  "movement_infinite_jump_selected_off",
  "movement_infinite_jump_toggle_selected",
  "travel_to_map",
  "travel_to_station",
  "spawn_itempool",
  "give_serial_local",
  "give_serial_selected",
  "give_serial_all",
  "give_serial_nonhost",
  "dev_spawner_spawnai",
  "dev_spawner_spawn",
  "dev_spawner_lostloot",
]);

function currentValues(action: string): Payload {
  if (!WITH_VALUES.has(action)) return {};
  if (action.startsWith("movement_")) return movementPin(action);
  return [...pins.values()].find((pin) => pin.action === action)?.payload?.() ?? {};
}

async function saveSlot(click: Answer): Promise<void> {
  const { quickMenuSnapshot: menu, quickMenuPage: page, quickMenuSelectedSlot: slot } = menuState;
  const action = getValue(quickMenuActionSelect);
  if (!menu || !action) return click.tell({ text: "Choose a command first.", kind: "warning" });
  const before = slotsToCome(page)[slot];
  // Whoever gives a slot another name wants nothing else changed.
  const payload = (before?.action === action && before.payload) || currentValues(action);
  await assignSlot(
    { page, slot, before, action, customLabel: getValue(quickMenuCustomLabel), payload },
    click,
  );
}

async function clearSlot(click: Answer): Promise<void> {
  const { quickMenuPage: page, quickMenuSelectedSlot: slot } = menuState;
  await assignSlot({ page, slot, before: slotsToCome(page)[slot], action: "" }, click);
}

const clearPage = (click: Answer) =>
  changeSlots("quick_menu_clear_page", { page: menuState.quickMenuPage }, click);

function refresh(click: Answer): Promise<void> {
  click.tell({ text: "Loading the Quick Menu from the game..." });
  return loadMenu(click);
}

export function wireEditor(): void {
  onMenuChanged(draw);
  onClick("[data-quick-menu-page]", ({ dataset }) => selectSlot(dataset.quickMenuPage, 0));
  onClick("[data-quick-menu-slot]", ({ dataset }) => {
    selectSlot(menuState.quickMenuPage, dataset.quickMenuSlot);
    // In a narrow window, what fills the slot stands below them all.
    quickMenuSelectedSummary.closest("[data-zorv-panel]")?.scrollIntoView({ block: "nearest" });
  });
  quickMenuActionSelect.addEventListener("input", renameWithCommand);
  for (const field of [quickMenuActionSelect, quickMenuCustomLabel]) {
    field.addEventListener("input", ({ timeStamp }) => {
      const begins = !menuState.quickMenuEditedAt;
      menuState.quickMenuEditedAt = timeStamp;
      if (begins) draw();
    });
  }
  onMenuClick("#quickMenuRefreshBtn", refresh);
  onSlotsClick("#quickMenuSaveSlotBtn", saveSlot);
  onSlotsClick("#quickMenuClearSlotBtn", clearSlot);
  onSlotsClick("#quickMenuClearPageBtn", clearPage);
}
