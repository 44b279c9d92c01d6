/** The form whose text a player shares by his own hand, and the only place where he sees all of it before. */

import { whileDisabled } from "../../../page/controls/buttons.ts";
import { setLine } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { SUPPORT_CHAT } from "../../../page/header/links.ts";
import { originalText } from "../../../page/language/page_translator.ts";
import { stateSlice } from "../../../page/state.ts";
import type { BridgeStatus } from "../../../shared/bridge.ts";
import { messageOf } from "../../../shared/errors.ts";
import { recordOf } from "../../../shared/loose_values.ts";
import { currentVersionInfo } from "../../updates/page/index.ts";
import { bringBackDraft, forgetDraft, keepDraft, wantsDiagnostics, written } from "./draft.ts";
import { gameLines, logLines, redactDiagnostics, reportText, versionLines } from "./report_text.ts";

const STATUS_WAIT_MS = 4000;
const LOG_LINES = 80;

const reportEls = elementGroup({
  reportForm: "form",
  reportPreviewBtn: "button",
  reportCopyBtn: "button",
  reportSaveBtn: "button",
  reportDiscordBtn: "button",
  reportStatus: "p",
  reportPreview: "pre",
});

const reportState = stateSlice({
  /** Grows with every edit. */
  reportRevision: 0,
  /** What would be shared; empty since the last edit. */
  reportPreviewText: "",
});

const tell = (text: string, kind: "ok" | "warning" | "bad") => setLine(reportEls.reportStatus, text, kind);

const currentTabLabel = (): string => {
  const button = document.querySelector<HTMLElement>(".tab-bar .active");
  return button ? originalText(button) : "";
};

async function collectReportDiagnostics(): Promise<string> {
  const [versions, game, log] = await Promise.allSettled([
    currentVersionInfo(),
    zorv.bridgeRequest({ method: "GET", path: "/status", timeoutMs: STATUS_WAIT_MS }),
    zorv.readSdkLogTail({ lines: LOG_LINES }),
  ]);
  const status: Partial<BridgeStatus> = game.status === "fulfilled" ? recordOf(game.value.data) : {};
  // Only now: the status may have named somebody else.
  const players = await zorv.playersNamed();
  const lines = versionLines(versions.status === "fulfilled" ? versions.value : {}, currentTabLabel());
  if (game.status === "fulfilled") lines.push(...gameLines(status));
  else lines.push(`Bridge status: unavailable (${messageOf(game.reason)})`);
  if (log.status === "rejected") lines.push(`Recent SDK log lines unavailable: ${messageOf(log.reason)}`);
  else if (log.value.ok && log.value.text) lines.push(...logLines(log.value.text, players));
  return redactDiagnostics(lines.join("\n"));
}

/** Null when the form was changed meanwhile: then it would not be what the player has written. */
async function buildReportPreview(): Promise<string | null> {
  const revision = reportState.reportRevision;
  const fields = written();
  const diagnostics = wantsDiagnostics() ? await collectReportDiagnostics() : undefined;
  if (revision !== reportState.reportRevision) return null;
  // It may have been built by another click meanwhile: what is shared is what he sees.
  if (reportState.reportPreviewText) return reportState.reportPreviewText;
  const text = reportText(fields, diagnostics);
  reportState.reportPreviewText = text;
  reportEls.reportPreview.textContent = text;
  tell("Report preview refreshed.", "ok");
  return text;
}

function noteEdit(): void {
  keepDraft();
  reportState.reportRevision++;
  reportState.reportPreviewText = "";
  reportEls.reportPreview.textContent = "";
  tell("Report changed. Refresh preview before sharing.", "warning");
}

/** What he has written since then is a draft again. */
function noteShared(text: string): void {
  if (text === reportState.reportPreviewText) forgetDraft();
}

async function copyReportPreview(text: string): Promise<void> {
  try {
    await navigator.clipboard.writeText(text);
    noteShared(text);
    tell("Report copied.", "ok");
  } catch {
    tell("Could not copy the report. Use Save Report.", "warning");
  }
}

async function saveReportPreview(text: string): Promise<void> {
  try {
    const { ok, message } = await zorv.saveReportFile(text);
    if (ok) noteShared(text);
    tell(message || "Save finished.", ok ? "ok" : "warning");
  } catch (error) {
    tell(`The report could not be saved: ${messageOf(error)}`, "bad");
  }
}

async function openReportDiscord(text: string): Promise<void> {
  try {
    await navigator.clipboard.writeText(text);
  } catch {
    return tell("Could not copy the report. Use Save Report and open Discord Support.", "warning");
  }
  noteShared(text);
  const isOpen = await zorv.openExternal(SUPPORT_CHAT).catch(() => false);
  if (isOpen) tell("Report copied. Paste it in Discord when you are ready to share it.", "ok");
  else tell("Report copied. Open Discord to share it.", "warning");
}

/** Each shares the text that stands in the preview, and nothing else. */
const SHARING = [
  [reportEls.reportCopyBtn, copyReportPreview],
  [reportEls.reportSaveBtn, saveReportPreview],
  [reportEls.reportDiscordBtn, openReportDiscord],
] as const;

export function wireReportForm(): void {
  const { reportForm, reportPreviewBtn } = reportEls;
  bringBackDraft();
  reportForm.addEventListener("input", noteEdit);
  reportPreviewBtn.addEventListener("click", () => {
    // Whoever asks for a new one shares that, however long the game takes.
    reportState.reportPreviewText = "";
    return whileDisabled([reportPreviewBtn], buildReportPreview);
  });
  for (const [button, share] of SHARING) {
    button.addEventListener("click", () =>
      whileDisabled([button], async () => {
        const text = reportState.reportPreviewText || (await buildReportPreview());
        if (text && text === reportState.reportPreviewText) await share(text);
      }),
    );
  }
}
