/** All that is known of one command, for whoever wants to find out why nothing came of it. */

import type { ActionResult } from "../../../page/actions/command.ts";
import { pretty } from "../../../page/controls/lines.ts";
import type { Payload } from "../../../page/game/bridge_action.ts";
import { unwrapActionData } from "../../../page/game/replies.ts";
import { recordOf } from "../../../shared/loose_values.ts";
import type { SdkLogTail } from "../../game_files/shared/index.ts";
import type { Verdict } from "./outcome.ts";

interface Run {
  action: string;
  payload: Payload;
  result: ActionResult;
  verdict: Verdict | undefined;
  log: SdkLogTail;
}

const MOST_WARNINGS = 4;

const orUnknown = (value: unknown): string => String(value ?? "unknown");

/** What the spawning mod has counted; nothing for other commands. */
function verification(action: string, reply: Record<string, unknown>): string[] {
  const { resolved, spawned_count: spawned, alive_count: alive, warnings } = reply;
  const isCounted = [resolved, spawned, alive].some((value) => value !== undefined);
  if (action !== "dev_spawner_spawnai" || !isCounted) return [];
  const told = Array.isArray(warnings) ? warnings.slice(0, MOST_WARNINGS) : [];
  return [
    "",
    "Spawn verification:",
    `- accepted: ${reply.accepted === false ? "no" : "yes"}`,
    `- verification: ${reply.verification_status || "unknown"}`,
    `- actor definition resolved: ${orUnknown(resolved)}`,
    `- spawned count: ${orUnknown(spawned)}`,
    `- alive count: ${orUnknown(alive)}`,
    ...(told.length ? ["- warnings:", ...told.map((warning) => `  ${warning}`)] : []),
  ];
}

const TARGET_HELP = [
  "",
  "Target scans report detailed counts in unrealsdk.log.",
  "If the scan finds 0 results, try another category result, move closer to the object, enable Include Non-Generated, or run Cache Status/Targets after the area fully loads.",
];

export function formatDevSpawnerLogTail(log: SdkLogTail): string {
  if (!log.ok) return `SDK log tail unavailable: ${log.message || pretty(log)}`;
  return `Recent SDK log lines from ${log.path}\n${log.text}`;
}

export function devSpawnerResultText({ action, payload, result, verdict, log }: Run): string {
  const reply = recordOf(unwrapActionData(result));
  const details = [...(verdict?.details ?? []), ...(reply.command ? [`Command: ${reply.command}`] : [])];
  return [
    "Request:",
    pretty({ action, payload }),
    "",
    ...(details.length ? ["Dev Spawner diagnosis:", ...details.map((detail) => `- ${detail}`), ""] : []),
    "Bridge response:",
    pretty(result),
    ...(reply.command ? ["", `Command sent: ${reply.command}`] : []),
    ...verification(action, reply),
    ...(action === "dev_spawner_targets" ? TARGET_HELP : []),
    "",
    formatDevSpawnerLogTail(log),
  ].join("\n");
}
