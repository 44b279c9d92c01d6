/** The page's three ways to drop loot, and the one to stop. */

import { pressCommand, wireActionButtons } from "../../../page/actions/action_buttons.ts";
import { type Answer, answerTo, type Told, toldProblem } from "../../../page/actions/answers.ts";
import { gameProblem, isCancelled, outcomeOf, runCommand } from "../../../page/actions/command.ts";
import type { Payload } from "../../../page/bridge_action.ts";
import { onClick } from "../../../page/clicks.ts";
import { ZorvTranslateUi } from "../../../page/language/page_translator.ts";
import { actionSucceeded } from "../../../page/replies.ts";
import { toSpawnPlace } from "../../party/page/index.ts";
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
const MOST_FAILURES = 5;

const noneSelected = (): string => (selectedItemPoolNames().length ? "" : "Select an item pool first.");

async function spawnItemPool(button: HTMLElement): Promise<void> {
  const names = selectedItemPoolNames();
  const answer = answerTo(button);
  if (!names.length) return answer.tell(toldProblem(noneSelected));
  const fields = itemPoolFields();
  const [name = ""] = names;
  if (names.length === 1) await spawn(name, fields, answer);
  else await spawnEach(names, fields, answer);
}

const spawn = (name: string, fields: Payload, answer: Answer) =>
  runCommand(
    {
      action: "spawn_itempool",
      payload: { itempool_name: name, ...fields },
      label: `spawn_itempool for ${name}`,
      answer,
    },
    toSpawnPlace,
  );

/** One after the other; one that fails does not stop the others. */
async function spawnEach(names: readonly string[], fields: Payload, answer: Answer): Promise<void> {
  let isStopped = false;
  const stop = () => {
    isStopped = true;
  };
  const failures: string[] = [];
  let spawned = 0;
  for (const [at, name] of names.entries()) {
    if (isStopped) break;
    const label = itemPoolDisplayName(name);
    const text = `${at + 1}/${names.length}: ${label}`;
    const tellProgress = (details: string) =>
      answer.tell({ text, details, kind: "warning", isData: true, isOpen: true, stop });
    tellProgress("");
    let last = "";
    const result = await spawn(name, fields, {
      tell(told) {
        // First it is only sent; whatever is open after that keeps the player waiting.
        if (last && told.isOpen) tellProgress(ZorvTranslateUi.text(told.text));
        last = told.text;
      },
    });
    if (actionSucceeded(result)) spawned++;
    else failures.push(`${label}: ${ZorvTranslateUi.text(last)}`);
    if (gameProblem() || isCancelled(result)) stop();
  }
  const isDone = spawned + failures.length === names.length;
  const text = `${isDone ? "" : "Stopped. "}Spawned ${spawned} of ${names.length} item pools.`;
  const kind = spawned === names.length ? "ok" : "warning";
  answer.tell({ text, kind, details: failures.slice(0, MOST_FAILURES).join(" ") });
}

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
  await pressCommand(button, {
    action: "spawn_itempool_all",
    payload: allFilteredPayload,
    problem: () => (filteredItemPoolNames().length ? "" : "No filtered item pools to spawn."),
    show: showPoolProgress,
    outcome: (result) => (actionSucceeded(result) ? tellRest(outcomeOf(result)) : outcomeOf(result)),
    async route(command) {
      const result = await toSpawnPlace(command);
      const { answer } = command;
      if (actionSucceeded(result)) followPools({ tell: (told) => answer.tell(tellRest(told)) });
      return result;
    },
  });
}

export function wireSpawnButtons(): void {
  onClick("#spawnItempoolBtn", spawnItemPool);
  onClick("#spawnItempoolAllBtn", spawnAllFilteredItemPools);
  wireActionButtons([
    {
      button: "#spawnItempoolCancelBtn",
      action: "spawn_itempool_cancel",
      waitMs: 15_000,
      show: showPoolProgress,
    },
  ]);
}
