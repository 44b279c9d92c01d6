/** Brings the inventory in: from the game, or as it was saved the last time. */

import { answerIn, toldProblem } from "../../../page/actions/answers.ts";
import { gameProblem, isGameThere } from "../../../page/actions/command.ts";
import { appendActivity } from "../../../page/activity/activity_log.ts";
import { type Kind, setLine } from "../../../page/controls/lines.ts";
import { newestAnswers } from "../../../page/newest_answer.ts";
import { messageOf } from "../../../shared/errors.ts";
import { targetNameFromValue } from "../../../shared/player_value.ts";
import { enrichInventoryEntriesOffline } from "../../item_resolver/page/index.ts";
import { partyState, suggestPlayer } from "../../party/page/index.ts";
import type { InventorySnapshot } from "../shared/inventory.ts";
import { type HeldInventory, heldItems, holdItems, inventoryState, replaceItems } from "./held_items.ts";
import { drawFilterChoices, drawItems, drawReading, inventoryEls, playerNamed } from "./inventory_view.ts";
import { type InventoryReading, readInventory } from "./read_inventory.ts";

const { invStatus, invReading, invTargetSelect } = inventoryEls;

const QUEUED =
  "Inventory read still queued — wait for serial delivery to finish, unpause in-game, then press Refresh Inventory again.";

/** Rises with each refresh: a saved inventory that comes later is old news. */
let refreshes = 0;

function tell(message: string, kind: Kind): void {
  setLine(invStatus, message, kind);
  appendActivity(`Inventory: ${message}`);
}

const names = newestAnswers();

function show(snapshot: HeldInventory): void {
  holdItems(snapshot);
  drawFilterChoices();
  drawItems();
  void nameItems(snapshot);
}

/** Those that the game has left without a name get theirs a moment later. */
async function nameItems({ equipped, backpack }: HeldInventory): Promise<void> {
  const named = await names.wait(Promise.all([equipped, backpack].map(enrichInventoryEntriesOffline)));
  const [worn = equipped, carried = backpack] = named ?? [];
  if (worn === equipped && carried === backpack) return;
  replaceItems(worn, carried);
  drawItems();
}

export function tellThatGameIsClosed(): void {
  answerIn(invStatus).tell(toldProblem(gameProblem));
}

export async function refreshInventory(): Promise<void> {
  if (gameProblem() && !(await isGameThere())) return tellThatGameIsClosed();
  if (inventoryState.invRefreshInFlight) {
    return setLine(invStatus, "Inventory refresh already running…", "warning");
  }
  refreshes++;
  // Whoever is chosen there may be away. In the middle of a command, the game would read whom that has named.
  const target = invTargetSelect.value || partyState.selectedTarget;
  if (!target && !partyState.players.length) {
    return setLine(invStatus, "Refresh Status on Boosting first, then pick a party player.", "warning");
  }
  inventoryState.invRefreshInFlight = true;
  setLine(invStatus, "Reading the inventory...");
  appendActivity("Inventory: refreshing...");
  setLine(invReading, `Reading: ${target ? playerNamed(target) : ""}…`);
  try {
    take(await readInventory(target), target);
  } catch (error) {
    tell(`Inventory refresh failed: ${messageOf(error)}`, "bad");
  } finally {
    inventoryState.invRefreshInFlight = false;
    drawReading();
  }
}

/** What did not arrive whole is shown, but never saved over what did. */
function take(read: InventoryReading, target: string) {
  const { isComplete, isQueued, message, reading, truncated, equipped, backpack } = read;
  if (isQueued) return tell(message || QUEUED, "warning");
  if (!isComplete && !equipped.length && !backpack.length) {
    return tell(message || "Inventory refresh failed.", "warning");
  }
  const name = targetNameFromValue(target);
  show({ equipped, backpack, reading: reading || name, target, truncated, saved_at: "" });
  tell(
    message || (isComplete ? "Inventory refreshed." : "Inventory refresh failed."),
    isComplete ? "ok" : "warning",
  );
  if (!isComplete) return;
  void keep(message, {
    version: 1,
    saved_at: new Date().toISOString(),
    reading: reading || `Player ${target || "unknown"}`,
    target,
    truncated,
    equipped,
    backpack,
  });
}

/** The next refresh need not wait for it: other programs may hold the file for a while. */
async function keep(message: string, snapshot: InventorySnapshot): Promise<void> {
  const before = refreshes;
  const problem = await save(snapshot);
  if (!problem || before !== refreshes) return;
  tell(`${message} Could not save inventory for offline use: ${problem}`.trim(), "warning");
}

/** Why it could not be saved; empty when it was. */
async function save(snapshot: InventorySnapshot): Promise<string> {
  try {
    const { ok, message } = await zorv.saveInventorySnapshot(snapshot);
    return ok ? "" : message || "Save failed.";
  } catch (error) {
    return messageOf(error);
  }
}

export async function restoreInventorySnapshot(): Promise<void> {
  const before = refreshes;
  try {
    const { ok, message, snapshot } = await zorv.loadInventorySnapshot();
    if (!ok) throw new Error(message || "Could not read saved inventory.");
    if (!snapshot || before !== refreshes || heldItems().length) return;
    const { target = "", reading } = snapshot;
    show({ ...snapshot, target });
    // They may be a guest's: his button says so.
    suggestPlayer(invTargetSelect, target || reading);
    drawReading();
    setLine(
      invStatus,
      "Showing saved inventory. Refresh Inventory updates it from the selected player when BL4 is running.",
    );
  } catch (error) {
    appendActivity(`Inventory: saved inventory could not be loaded: ${messageOf(error)}`);
  }
}
