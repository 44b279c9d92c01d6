/** What the player writes. Until he has shared it, another layout or the next start brings it back. */

import { elementGroup, fieldGroup } from "../../../page/elements.ts";
import { readStoredRecord, removeStored, store } from "../../../page/kept/page_storage.ts";
import { textOf } from "../../../shared/loose_values.ts";
import { type ReportFields, redactReportText, WRITTEN, type WrittenText } from "./report_text.ts";

const KEY = "zorv.report.draft.v1";

const els = elementGroup({
  reportKind: "select",
  reportIncludeDiagnostics: "input",
});

const texts = fieldGroup("report", WRITTEN);

const writtenTexts = (change = (text: string) => text) =>
  Object.fromEntries(Object.entries(texts).map(([name, { value }]) => [name, change(value)])) as Record<
    WrittenText,
    string
  >;

export const wantsDiagnostics = (): boolean => els.reportIncludeDiagnostics.checked;

export const written = (): ReportFields => ({
  kind: els.reportKind.value === "feature" ? "feature" : "bug",
  ...writtenTexts(),
});

export function keepDraft(): void {
  // Redacted as it will be shared: a password that has slipped in must not stay on the disk.
  const draft = writtenTexts(redactReportText);
  if (Object.values(draft).some(Boolean)) {
    store(KEY, JSON.stringify({ ...draft, kind: written().kind, withDiagnostics: wantsDiagnostics() }));
  } else forgetDraft();
}

export const forgetDraft = (): void => removeStored(KEY);

export function bringBackDraft(): void {
  const draft = readStoredRecord(KEY);
  if (!draft.kind) return;
  els.reportKind.value = textOf(draft.kind);
  els.reportIncludeDiagnostics.checked = draft.withDiagnostics !== false;
  for (const [name, field] of Object.entries(texts)) field.value ||= textOf(draft[name]);
}
