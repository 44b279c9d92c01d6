/** What the bar of all pages says of items on their way. */

import {
  joinParts,
  type PlayerRow,
  type ProgressView,
  wholePercent,
} from "../../../page/bulk_progress/describe_progress.ts";
import type { Kind } from "../../../page/controls/lines.ts";
import type { DeliveryPlayer, SerialDeliveryProgress } from "../../../shared/bridge.ts";
import { numberOf, recordOf, recordsOf, textOf } from "../../../shared/loose_values.ts";
import { spokenLabel } from "../../party/page/index.ts";

export function serialDeliveryMessage(progress: SerialDeliveryProgress | null | undefined): string {
  const { message, last_message, last_error } = recordOf(progress);
  return textOf(message, last_message, last_error);
}

export function describeSerialBulk(progress: SerialDeliveryProgress): ProgressView {
  const percent = wholePercent(numberOf(progress.percent) ?? (numberOf(progress.fraction) ?? 0) * 100);
  const unit = progress.method === "direct" ? "batch" : "package";
  const units = numberOf(progress.total_chunks, progress.total) ?? 0;
  const current = numberOf(progress.current_chunk, progress.index) ?? 0;
  const inCurrent = numberOf(progress.current_chunk_serials) ?? 0;
  const serials = numberOf(progress.total_serials) ?? 0;
  const delay = numberOf(progress.next_delay_seconds, progress.wait_remaining) ?? 0;
  const meta = joinParts([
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
    kind: textOf(progress.last_error) ? "bad" : "warning",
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
  const sent = Math.max(0, Math.min(total, numberOf(submitted) ?? 0));
  const failure = textOf(error);
  const [stage, kind]: [string, Kind] = failure
    ? [`Stopped: ${failure}`, "bad"]
    : done
      ? ["Submitted", "ok"]
      : [sent === total ? "Waiting for settlement" : "Sending", ""];
  return {
    name: textOf(name) ? spokenLabel(textOf(name)) : "Player",
    text: `${sent}/${total} — ${stage}`,
    kind,
    sent,
    total,
  };
}
