/**
 * What came of a command. The spawning mod answers as soon as it has taken it; whether anything has appeared stands in
 * the log of the game's mods alone.
 */

import type { Kind } from "../../../page/controls/lines.ts";
import type { ActionReply } from "../../../shared/bridge.ts";
import { numberOf, textOf } from "../../../shared/loose_values.ts";

/** In a status: what was to appear. */
const NAME = "{name}";

export interface Verdict {
  kind: Kind;
  status: string;
  /** What to do next, for the player who reads no further. */
  advice?: string;
  details: readonly string[];
}

const SPAWNS: ReadonlySet<string> = new Set([
  "dev_spawner_spawn",
  "dev_spawner_spawnai",
  "dev_spawner_lostloot",
  "dev_spawner_barrel_logo",
]);
const LOOKUPS: ReadonlySet<string> = new Set([
  "dev_spawner_targets",
  "dev_spawner_probeai",
  "dev_spawner_cache",
  "dev_spawner_spawnerdiag",
]);

const NO_SOURCE =
  /no live (template|actor-def source) found|did not return an actor|source_counts=\(0,\s*0,\s*0/i;
const NOTHING_SPAWNED = /did not report any newly spawned actors|spawned 0 actor|spawned_delta\s*=\s*0/i;
const NO_TARGETS = /returned\s+0\/0|(?<!\d)0\s+(matches|result)|no matching actor/i;
const SPAWNED = /QLN_spawnai complete|spawned\s+([1-9]\d*)\s+actor/i;

const QUEUED: Verdict = {
  kind: "warning",
  status: "The game has not done it yet. Wait a moment, or end the pause.",
  details: [
    "The bridge did not process this action before the app timeout. It may still run later, so avoid repeatedly clicking the same dangerous action.",
  ],
};

const UNVERIFIED: Verdict = {
  kind: "warning",
  status: "The game has accepted it. Look around whether it has arrived.",
  details: [
    "Quillarn reported no alive actor during the first poll, but some spawns can finish shortly after the bridge response.",
    "Confirm visually in game, then use the SDK log tail only as supporting evidence.",
  ],
};

const NOT_SPAWNED: Verdict = {
  kind: "bad",
  status: `${NAME} has not arrived.`,
  advice: "The game may not have it loaded here: try another area.",
  details: [
    "Quillarn could not resolve a live template/source for that actor in the current area or cache.",
    "Try List Targets, move near the object, enable Include Non-Generated, run Cache/Probe, or test the same name in SDK Debug Menu.",
  ],
};

interface Rule {
  actions: ReadonlySet<string>;
  says: readonly RegExp[];
  verdict: Verdict;
}

/** The first that applies decides. */
const RULES: readonly Rule[] = [
  { actions: SPAWNS, says: [NO_SOURCE, NOTHING_SPAWNED], verdict: NOT_SPAWNED },
  {
    actions: LOOKUPS,
    says: [NO_SOURCE, NO_TARGETS],
    verdict: {
      kind: "warning",
      status: "The game has looked, and found nothing of the kind here.",
      details: [
        "This is a normal 0-result scan, not a bridge failure. Try another preset/category, move near the object, or scan again after the area fully loads.",
      ],
    },
  },
  {
    actions: SPAWNS,
    says: [SPAWNED],
    verdict: {
      kind: "ok",
      status: `${NAME} has arrived.`,
      details: ["Quillarn reported a spawn in the SDK log."],
    },
  },
];

const RECENT_LINES = 60;

/** What has been written since the command ran; nothing while it is not in the log. */
function linesOf(command: string, log: readonly string[]): readonly string[] {
  if (!command) return log.slice(-RECENT_LINES);
  const [name = "", subject = ""] = command.split(/\s+/);
  const from = log.findLastIndex(
    (line) => line.includes(command) || (line.includes(name) && line.includes(subject)),
  );
  return from < 0 ? [] : log.slice(from);
}

/**
 * For a command that the game has taken. Of one that it has not run yet, the log can't tell: it tells of others. Why one
 * has failed, it may know better than the reply. Nothing when the reply has said it all.
 */
export function analyzeDevSpawnerOutcome(
  action: string,
  reply: ActionReply,
  log: readonly string[],
  name = "",
): Verdict | undefined {
  if (SPAWNS.has(action) && reply.verification_status === "queued_unverified") return UNVERIFIED;
  if (reply.queued) return QUEUED;
  const command = textOf(reply.command);
  const text = linesOf(command, log).join("\n");
  const hasFailed = reply.ok === false;
  const rule = RULES.find(
    ({ actions, says, verdict }) =>
      actions.has(action) && says.some((words) => words.test(text)) && !(hasFailed && verdict.kind === "ok"),
  );
  // Where the reply does not name it, the number may be that of an earlier command.
  const count = numberOf(reply.spawned_count, command && SPAWNED.exec(text)?.[1]) ?? 1;
  // The log may not be there to read.
  const verdict =
    rule?.verdict ?? (SPAWNS.has(action) && count === 0 && !hasFailed ? NOT_SPAWNED : undefined);
  if (!verdict) return undefined;
  const several = name ? `${count} × ${name}` : count;
  const isArrival = verdict.kind === "ok" && count > 1;
  const status = isArrival ? `${several} have arrived.` : verdict.status.replace(NAME, () => name || "It");
  return { ...verdict, status };
}
