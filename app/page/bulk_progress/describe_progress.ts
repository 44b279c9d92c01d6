/** What the bar of all pages says of a long job in the game. */

import type { BulkJobProgress } from "../../shared/bridge.ts";
import { numberOf, recordOf, textOf } from "../../shared/loose_values.ts";
import type { Kind } from "../controls/lines.ts";

export interface ProgressView {
  title: string;
  /** A whole number from 0 to 100. */
  percent: number;
  label: string;
  message: string;
  kind: Kind;
  meta: string;
  players?: PlayerRow[];
}

export interface PlayerRow {
  name: string;
  text: string;
  kind: Kind;
  sent: number;
  total: number;
}

export const wholePercent = (value: number): number => Math.round(Math.max(0, Math.min(100, value)));

export const joinParts = (parts: (string | false)[]): string => parts.filter(Boolean).join(" | ");

export const bulkJobVisible = (progress: unknown): boolean => recordOf(progress).active === true;

/** `name` stands for the job in its message as long as the game sends none. */
export function describeCountedBulk(progress: BulkJobProgress, title: string, name: string): ProgressView {
  const total = numberOf(progress.steps_total, progress.total) ?? 0;
  const done = Math.max(
    0,
    numberOf(progress.steps_done) ?? total - (numberOf(progress.steps_remaining) ?? 0),
  );
  const percent = wholePercent(numberOf(progress.percent) ?? (total > 0 ? (done / total) * 100 : 0));
  const succeeded = numberOf(progress.ok_count) ?? 0;
  const failed = numberOf(progress.failed_count) ?? 0;
  const players = numberOf(progress.players) ?? 0;
  const counts = succeeded !== 0 || failed !== 0 || title === "Challenges";
  return {
    title,
    percent,
    label: `${percent}%`,
    message: textOf(progress.message) || `${name} is running…`,
    kind: "warning",
    meta: joinParts([
      total > 0 && `${done}/${total}`,
      counts && `ok ${succeeded}`,
      counts && `fail ${failed}`,
      players > 0 && `${players} player(s)`,
    ]),
  };
}
