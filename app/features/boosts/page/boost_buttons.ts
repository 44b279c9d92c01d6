/** The buttons that name one command each (`data-action`): whom it reaches, and on which road. */

import { offerPin } from "../../../page/actions/pins.ts";
import { type ActionResult, runAction, tellResult } from "../../../page/actions/run_action.ts";
import { onClick } from "../../../page/clicks.ts";
import { elementGroup } from "../../../page/elements.ts";
import { setLine, setOutput } from "../../../page/lines.ts";
import { unwrapActionData } from "../../../page/replies.ts";
import { refreshInventory } from "../../inventory/page/index.ts";
import { boostOutput, ensureSelectedTarget, partyState } from "../../party/page/index.ts";
import { captureBackpackSerials } from "./capture_backpack.ts";
import { stopRun } from "./current_run.ts";
import { applyDebugCamFromStatus } from "./debug_camera.ts";
import { applyDeletedBackpackFromStatus } from "./deleted_backpack.ts";
import { runMaxAllScoped } from "./max_all.ts";
import { runForNamed, runScopedPlayerAction } from "./scoped_run.ts";

type Road = (action: string) => Promise<ActionResult>;

const BACKPACK_MS = 60_000;

const { lateJoinHint } = elementGroup({ lateJoinHint: "p" });

/** Party actions have a scope of their own: one does not boost those whom one throws into the air. */
const overPartyScope: Road = (action) =>
  runScopedPlayerAction(action, { scope: partyState.boostTargetScope });

const overBoostScope: Road = (action) => runScopedPlayerAction(action);

const emptyBackpack: Road = (action) =>
  runScopedPlayerAction(action, {
    payload: captureBackpackSerials,
    waitMs: BACKPACK_MS,
    scope: partyState.boostTargetScope,
  });

const undoEmptyBackpack: Road = (action) =>
  runScopedPlayerAction(action, { waitMs: BACKPACK_MS, scope: partyState.boostTargetScope });

const forLateJoiner: Road = async (action) => {
  const { selectedTarget, unconfirmedTargetValue } = partyState;
  if ((selectedTarget || unconfirmedTargetValue) && !(await ensureSelectedTarget(boostOutput))) {
    const message = "Could not apply the named party player.";
    setOutput(boostOutput, message);
    setLine(lateJoinHint, message, "warning");
    return { ok: false, message };
  }
  const payload = selectedTarget ? { target_player: selectedTarget } : {};
  const result = await runAction(action, payload, boostOutput);
  tellResult(lateJoinHint, result);
  return result;
};

const onRoad = (road: Road, ...actions: string[]) => actions.map((action) => [action, road] as const);

/** What is not among them is sent as it is. */
const roads: ReadonlyMap<string, Road> = new Map([
  ...onRoad(runMaxAllScoped, "max_all"),
  ...onRoad(
    overBoostScope,
    ...["max_currency", "max_eridium", "max_player_level", "max_spec_level", "max_sdu", "fog_of_war_clear"],
  ),
  ...onRoad(
    overPartyScope,
    ...["chaos_launch", "chaos_drop_backpack_targeted", "chaos_kill", "chaos_ffyl", "chaos_invert_look"],
    ...["chaos_lock_look", "chaos_lock_move", "chaos_lock_both", "chaos_unlock"],
  ),
  ...onRoad(emptyBackpack, "chaos_empty_backpack"),
  ...onRoad(undoEmptyBackpack, "chaos_undo_empty_backpack"),
  ...onRoad(
    runForNamed,
    ...["devperk_0", "devperk_1", "devperk_2", "devperk_4", "devperk_5", "devperk_6", "devperk_7"],
    "debug_cam_to_target",
  ),
  ...onRoad(forLateJoiner, "load_character_late_join", "select_character_late_join"),
]);

/** The inventory on show would be of yesterday. */
const CHANGE_BACKPACKS: ReadonlySet<string> = new Set(["chaos_empty_backpack", "chaos_undo_empty_backpack"]);

async function runBoostAction(action: string): Promise<ActionResult> {
  const road = roads.get(action);
  const result = await (road ? road(action) : runAction(action, {}, boostOutput));
  const reply = unwrapActionData(result);
  applyDebugCamFromStatus(reply);
  applyDeletedBackpackFromStatus(reply);
  // Of several players some may have been reached where the whole failed.
  if (CHANGE_BACKPACKS.has(action)) void refreshInventory();
  return result;
}

export function wireBoostButtons(): void {
  onClick("[data-action]", ({ dataset }) => runBoostAction(dataset.action ?? ""));
  offerPin("[data-action]", ({ dataset }) => ({ action: dataset.action ?? "" }));
  onClick("#boostCancelBtn", stopRun);
}
