/** What the bar says of a long job in the game. */

import type { BulkJobProgress, DeliveryPlayer, SerialDeliveryProgress } from "../../shared/bridge.ts";
import { numberOf, recordOf, recordsOf, textOf } from "../../shared/loose_values.ts";
import type { Kind } from "../lines.ts";

export interface BulkProgress {
  serial: SerialDeliveryProgress;
  challenge: BulkJobProgress;
  itempool: BulkJobProgress;
}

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

export const IDLE: ProgressView = {
  title: "Bulk Progress",
  percent: 0,
  label: "Idle",
  message: "No bulk job active.",
  kind: "",
  meta: "",
};

const upTo = (most: number, value: number): number => Math.max(0, Math.min(most, value));

const join = (parts: (string | false)[]): string => parts.filter(Boolean).join(" | ");

export const bulkJobVisible = (
  progress: BulkJobProgress | SerialDeliveryProgress | null | undefined,
): boolean => recordOf(progress).active === true;

export function serialDeliveryMessage(progress: SerialDeliveryProgress | null | undefined): string {
  const { message, last_message, last_error } = recordOf(progress);
  return textOf(message, last_message, last_error);
}

/** One job at a time: what players wait for most comes first. */
export function describeBulkProgress({ serial, challenge, itempool }: BulkProgress): ProgressView {
  if (bulkJobVisible(serial)) return describeSerialBulk(serial);
  if (bulkJobVisible(challenge)) return describeCountedBulk(challenge, "Challenges", "Challenge bulk");
  if (bulkJobVisible(itempool)) return describeCountedBulk(itempool, "Item Pools", "Item pool bulk");
  return IDLE;
}

export function describeSerialBulk(progress: SerialDeliveryProgress): ProgressView {
  const percent = Math.round(
    upTo(100, numberOf(progress.percent) ?? (numberOf(progress.fraction) ?? 0) * 100),
  );
  const unit = progress.method === "direct" ? "batch" : "package";
  const units = numberOf(progress.total_chunks, progress.total) ?? 0;
  const current = numberOf(progress.current_chunk, progress.index) ?? 0;
  const inCurrent = numberOf(progress.current_chunk_serials) ?? 0;
  const serials = numberOf(progress.total_serials) ?? 0;
  const delay = numberOf(progress.next_delay_seconds, progress.wait_remaining) ?? 0;
  const meta = join([
    units > 0 && current > 0 && `${unit} ${current}/${units}`,
    inCurrent > 0 && `${inCurrent} serial(s) in current ${unit}`,
    serials > 0 && `${serials} serial(s) total`,
    textOf(progress.target_label, progress.scope),
    delay > 0.05 && `next step in ${delay.toFixed(1)}s`,
  ]);
  return {
    title: "Serial Delivery",
    percent,
    label: textOf(progress.label) || `${percent}%`,
    message: serialDeliveryMessage(progress) || "Serial delivery is running...",
    kind: textOf(progress.last_error) ? "bad" : progress.complete ? "ok" : "warning",
    meta: meta || `stage: ${textOf(progress.stage) || "active"}`,
    players: recordsOf(progress.players).map(describeDeliveryPlayer),
  };
}

export function describeDeliveryPlayer({
  name,
  total: items,
  submitted,
  done,
  error,
}: DeliveryPlayer): PlayerRow {
  const total = Math.max(1, numberOf(items) ?? 1);
  const sent = upTo(total, numberOf(submitted) ?? 0);
  const failure = textOf(error);
  const [stage, kind]: [string, Kind] = failure
    ? [`Stopped: ${failure}`, "bad"]
    : done
      ? ["Submitted", "ok"]
      : [sent === total ? "Waiting for settlement" : "Sending", ""];
  return { name: textOf(name) || "Player", text: `${sent}/${total} — ${stage}`, kind, sent, total };
}

/** `name` stands for the job in its message as long as the game sends none. */
export function describeCountedBulk(progress: BulkJobProgress, title: string, name: string): ProgressView {
  const total = numberOf(progress.steps_total, progress.total) ?? 0;
  const done = Math.max(
    0,
    numberOf(progress.steps_done) ?? total - (numberOf(progress.steps_remaining) ?? 0),
  );
  const percent = Math.round(upTo(100, numberOf(progress.percent) ?? (total > 0 ? (done / total) * 100 : 0)));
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
    meta: join([
      total > 0 && `${done}/${total}`,
      counts && `ok ${succeeded}`,
      counts && `fail ${failed}`,
      players > 0 && `${players} player(s)`,
    ]),
  };
}
