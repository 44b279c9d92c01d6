/** The spawning mod takes its actors away by itself after a while: says when. */

import { type Kind, setLine } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import type { StatusView } from "../../../page/game/status_views.ts";
import { recordOf } from "../../../shared/loose_values.ts";

const { devSpawnerTimer } = elementGroup({ devSpawnerTimer: "p" });

const SOON_S = 5;

export function describeCleanup(reported: unknown): [text: string, kind: Kind] {
  const { armed, seconds_remaining } = recordOf(reported);
  if (!armed) return ["Automatic cleanup: idle. Spawn tracking stays on.", ""];
  const seconds = Number(seconds_remaining);
  if (!Number.isFinite(seconds)) return ["Automatic cleanup: on", ""];
  const kind = seconds <= SOON_S ? "warning" : "";
  return [`Automatic cleanup in about ${Math.ceil(seconds)} s`, kind];
}

export const cleanupTimer: StatusView = {
  name: "spawner cleanup",
  part: ({ qln_autoclear }) => qln_autoclear,
  show: ({ qln_autoclear }) => setLine(devSpawnerTimer, ...describeCleanup(qln_autoclear)),
  clear: () => setLine(devSpawnerTimer, ...describeCleanup(null)),
};
