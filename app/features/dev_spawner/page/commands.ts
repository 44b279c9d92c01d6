/** The spawner's commands: what each needs, and how it went. */

import { pressCommand } from "../../../page/actions/action_buttons.ts";
import { answerTo, type Told } from "../../../page/actions/answers.ts";
import { type ActionResult, outcomeOf, toGame } from "../../../page/actions/command.ts";
import { stopSwitch } from "../../../page/actions/stop_switch.ts";
import { setOutput } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { actionSucceeded, unwrapActionData } from "../../../page/game/replies.ts";
import { stateSlice } from "../../../page/state.ts";
import type { ActionReply } from "../../../shared/bridge.ts";
import { messageOf } from "../../../shared/errors.ts";
import { recordOf, textOf } from "../../../shared/loose_values.ts";
import type { SdkLogTail } from "../../game_files/shared/index.ts";
import { spawnPlaceProblem, toSpawnPlace } from "../../party/page/index.ts";
import { selectFirstActor } from "./actor_list.ts";
import { devActors } from "./actors.ts";
import { analyzeDevSpawnerOutcome } from "./outcome.ts";
import { devLogoText, devSpawnerPayload } from "./payload.ts";
import { devSpawnerResultText, formatDevSpawnerLogTail } from "./result_text.ts";
import { selectedActor } from "./selected_actor.ts";

interface SpawnerCommand {
  /** Where the player has selected none, it takes the first one of the list. */
  isForActor?: true;
  /** Why it can't be sent. */
  problem?: () => string;
  /** Something appears in the world. */
  spawns?: true;
  /** Can't harm the game. */
  isLight?: true;
}

const noActor = (): string => (selectedActor() ? "" : "Select or enter an AI Actor Def / Cache value first.");
const noLogo = (): string => (devLogoText() ? "" : "Barrel Logo text is required.");

const COMMANDS: Readonly<Record<string, SpawnerCommand>> = {
  dev_spawner_spawnai: { isForActor: true, problem: noActor, spawns: true },
  // A class may do without an actor.
  dev_spawner_spawn: { isForActor: true, spawns: true },
  dev_spawner_lostloot: { spawns: true },
  dev_spawner_barrel_logo: { problem: noLogo, spawns: true },
  dev_spawner_activate_last: {},
  dev_spawner_targets: { isForActor: true },
  dev_spawner_probeai: { isForActor: true, problem: noActor },
  dev_spawner_cache: { isForActor: true, problem: noActor },
  dev_spawner_cache_status: {},
  dev_spawner_spawnerdiag: {},
  dev_spawner_scriptdump: {},
  dev_spawner_logo_options: {},
  dev_spawner_status: { isLight: true },
  dev_spawner_clear: { isLight: true },
  dev_spawner_reaggro: { isLight: true },
  dev_spawner_set_aggro: { isLight: true },
};

const { devSpawnerOutput } = elementGroup({ devSpawnerOutput: "pre" });

const risk = stateSlice({
  /** Until the application is closed. */
  devSpawnerWarningAccepted: false,
});

const RISK = {
  title: "Spawning is experimental",
  text: "It can crash the game, corrupt saves, or affect other players in your lobby.\n\nOnly continue if you understand the risk.",
  confirm: "Continue",
};

const WAIT_MS = 45_000;
const LOG_LINES = 160;

/** Whoever has spawned too much gets rid of it while the game still labours, and of what waits for its turn. */
const spawning = stopSwitch();

export async function runDevSpawnerAction(action: string, control: Element): Promise<void> {
  const { isForActor, problem, spawns, isLight } = COMMANDS[action] ?? {};
  if (isForActor && !selectedActor()) selectFirstActor();
  const payload = devSpawnerPayload();
  // At a place of its own, it needs nobody to appear beside.
  const isBesideSomebody = spawns && !payload.world_xyz;
  const route = isBesideSomebody ? toSpawnPlace : action === "dev_spawner_clear" && spawning.toStop;
  const toPlace = route ? route.atClick() : toGame;
  await pressCommand(control, {
    action,
    payload: () => payload,
    waitMs: WAIT_MS,
    ...(spawns && { withdrawn: spawning.watch() }),
    problem: () => problem?.() || (isBesideSomebody ? spawnPlaceProblem() : ""),
    question: () => (isLight || risk.devSpawnerWarningAccepted ? undefined : RISK),
    route(command) {
      if (!isLight) risk.devSpawnerWarningAccepted = true;
      return toPlace(command);
    },
    outcome: (result) => judge(action, payload, result),
  });
}

const readDevSpawnerLogTail = (): Promise<SdkLogTail> =>
  zorv
    .readSdkLogTail({ lines: LOG_LINES })
    .catch((error) => ({ ok: false as const, message: messageOf(error) }));

async function judge(
  action: string,
  payload: ReturnType<typeof devSpawnerPayload>,
  result: ActionResult,
): Promise<Told> {
  const reply: ActionReply = recordOf(unwrapActionData(result));
  const log = await readDevSpawnerLogTail();
  const { displayName, key } = devActors().devActor(textOf(payload.dev_ai_name));
  const name = COMMANDS[action]?.isForActor ? displayName || key : "";
  // Without its command, a refusal can't be found in the log.
  const verdict =
    actionSucceeded(result) || reply.command
      ? analyzeDevSpawnerOutcome(action, reply, log.ok ? log.lines : [], name)
      : undefined;
  setOutput(devSpawnerOutput, devSpawnerResultText({ action, payload, result, verdict, log }));
  if (!verdict) return outcomeOf(result, action);
  const { kind, status, advice = "" } = verdict;
  return {
    text: [status, advice].join(" ").trim(),
    kind,
    ...(name && !status.includes(name) && { details: `(${name})` }),
  };
}

export async function refreshDevSpawnerLogTail(button: Element): Promise<void> {
  const log = await readDevSpawnerLogTail();
  setOutput(devSpawnerOutput, formatDevSpawnerLogTail(log));
  answerTo(button).tell(
    log.ok
      ? { text: "SDK log refreshed.", kind: "ok" }
      : { text: "SDK log could not be read.", kind: "warning" },
  );
}
