/** The page's three ways to drop loot, and the one to stop. */

import { onPress, pressCommand } from "../../../page/actions/action_buttons.ts";
import { answerTo, type Told, toldProblem } from "../../../page/actions/answers.ts";
import {
  type ActionResult,
  type Command,
  gameProblem,
  isCancelled,
  outcomeOf,
  runCommand,
  send,
  sentWith,
  toGameAtOnce,
} from "../../../page/actions/command.ts";
import { stopSwitch } from "../../../page/actions/stop_switch.ts";
import { noteCommands } from "../../../page/closing.ts";
import { once } from "../../../page/controls/clicks.ts";
import type { Payload } from "../../../page/game/bridge_action.ts";
import { actionSucceeded } from "../../../page/game/replies.ts";
import { ZorvTranslateUi } from "../../../page/language/page_translator.ts";
import {
  runAtSpawnPlace,
  spawnPlaceInWords,
  spawnPlaceProblem,
  toSpawnPlace,
} from "../../party/page/index.ts";
import {
  allFilteredPayload,
  filteredItemPoolNames,
  itemPoolDisplayName,
  itemPoolFields,
  MOST_POOLS,
  selectedItemPoolNames,
} from "./chosen_pools.ts";
import { followPools, showPoolProgress } from "./pool_progress.ts";

/** More would push everything else out of sight. */
const MOST_NAMED = 5;

const noneSelected = (): string => (selectedItemPoolNames().length ? "" : "Select an item pool first.");

const spawning = stopSwitch();

/** Runs of several pools that the page sends one by one. */
let runs = 0;

/** The game may take its time for the pool that is under way. */
let tellStopping = () => {};

function stopSpawning(): void {
  spawning.stop();
  tellStopping();
}

async function spawnItemPool(button: HTMLElement): Promise<void> {
  const names = selectedItemPoolNames();
  const answer = answerTo(button);
  if (!names.length) return answer.tell(toldProblem(noneSelected));
  const fields = itemPoolFields();
  const [name = ""] = names;
  const command = { ...spawnOf(name, fields), answer, withdrawn: spawning.watch() };
  if (names.length === 1) {
    await runCommand(command, toSpawnPlace.atClick());
    return;
  }
  runs++;
  const place = spawnPlaceInWords();
  const run = runAtSpawnPlace((command) => spawnEach(names, fields, place, command));
  await noteCommands(runCommand(command, run)).finally(() => {
    runs--;
  });
}

const spawnOf = (name: string, fields: Payload) => ({
  action: "spawn_itempool",
  payload: { itempool_name: name, ...fields },
  label: `spawn_itempool for ${name}`,
});

/** One after the other; one that fails does not stop the others. */
async function spawnEach(
  names: readonly string[],
  fields: Payload,
  place: string,
  command: Command,
): Promise<ActionResult> {
  const { answer, withdrawn: isStopped = () => "" } = command;
  const spawned: string[] = [];
  const failures: string[] = [];
  for (const [at, name] of names.entries()) {
    if (isStopped()) break;
    const label = itemPoolDisplayName(name);
    const text = `${at + 1}/${names.length}: ${label}`;
    const tellProgress = (details: string) =>
      answer.tell({ text, details, kind: "warning", isData: true, isOpen: true, stop: stopSpawning });
    tellProgress("");
    tellStopping = () => tellProgress(ZorvTranslateUi.text("Stopping..."));
    let last = "";
    const result = await send({
      // Each is for whom they all are, and as long as they are wanted.
      ...command,
      ...spawnOf(name, fields),
      outcome: outcomeOf,
      answer: {
        tell(told) {
          last = ZorvTranslateUi.text(told.text);
          if (told.isOpen && !isStopped()) tellProgress(last);
        },
      },
    });
    if (actionSucceeded(result)) spawned.push(label);
    else failures.push(`${label}: ${last}`);
    if (gameProblem() || isCancelled(result)) break;
  }
  tellStopping = () => {};
  const isDone = spawned.length + failures.length === names.length;
  const message = `${isDone ? "" : "Stopped. "}Spawned ${spawned.length} of ${names.length} item pools.`;
  const ok = spawned.length === names.length;
  const details = [spawned.length > 0 && `${place}: ${firstOf(spawned, ", ")}.`, firstOf(failures, " ")];
  answer.tell({ text: message, kind: ok ? "ok" : "warning", details: details.filter(Boolean).join(" ") });
  return { ok, message };
}

const firstOf = (texts: readonly string[], between: string): string =>
  texts.slice(0, MOST_NAMED).join(between) + (texts.length > MOST_NAMED ? "…" : "");

async function spawnAllFilteredItemPools(button: HTMLElement): Promise<void> {
  const found = filteredItemPoolNames().length;
  /** The rest is no failure, but the player must know of it. */
  const tellRest = (told: Told): Told =>
    found > MOST_POOLS
      ? {
          text: `Only the first ${MOST_POOLS} of these ${found} item pools. Filter the list for the others.`,
          kind: "warning",
          details: `${ZorvTranslateUi.text(told.text)} ${told.details ?? ""}`,
        }
      : told;
  const toPlace = toSpawnPlace.atClick();
  await pressCommand(button, {
    action: "spawn_itempool_all",
    payload: allFilteredPayload,
    problem: () =>
      filteredItemPoolNames().length ? spawnPlaceProblem() : "No filtered item pools to spawn.",
    withdrawn: spawning.watch(),
    show: showPoolProgress,
    outcome: (result) => (actionSucceeded(result) ? tellRest(outcomeOf(result)) : outcomeOf(result)),
    async route(command) {
      const { answer } = command;
      const chosen = sentWith(command);
      let hear: ReturnType<typeof followPools> | undefined;
      const payload = () => {
        hear ??= followPools({ tell: (told) => answer.tell(tellRest(told)) });
        return chosen;
      };
      const result = await toPlace({ ...command, payload });
      hear?.(result);
      return result;
    },
  });
}

/** Whatever is being spawned, by the page or by the game. */
async function cancelSpawning(button: HTMLElement): Promise<void> {
  stopSpawning();
  await pressCommand(
    // The line of the page's own run says how that ended; the game may know of none.
    runs ? null : button,
    {
      action: "spawn_itempool_cancel",
      waitMs: 15_000,
      route: toGameAtOnce,
      show: showPoolProgress,
    },
  );
}

export function wireSpawnButtons(): void {
  onPress("#spawnItempoolBtn", spawnItemPool);
  onPress("#spawnItempoolAllBtn", once(spawnAllFilteredItemPools));
  onPress("#spawnItempoolCancelBtn", cancelSpawning);
}
