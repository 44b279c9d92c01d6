/** What a report says, and what it leaves out: it goes to people whom its writer does not know. */

import type { BridgeStatus } from "../../../shared/bridge.ts";
import { BASE85_RE } from "../../../shared/item_serial.ts";
import { numberOf, recordOf, textOf } from "../../../shared/loose_values.ts";
import { redact } from "../../failure_reporting/shared/index.ts";
import type { VersionInfo } from "../../updates/shared/index.ts";

const MOST_CHARACTERS = 24_000;
const MOST_LOG_CHARACTERS = 6000;

/** In the order in which they stand. */
const SECTIONS = {
  description: "Description",
  steps: "Reproduction Steps",
  expected: "Expected Behavior",
  actual: "Actual Behavior",
  notes: "Optional Notes",
};

export type WrittenText = keyof typeof SECTIONS | "title";

/** The form has a field for each. */
export const WRITTEN = ["title", ...Object.keys(SECTIONS)] as readonly WrittenText[];

export type ReportFields = Record<WrittenText, string> & { kind: "bug" | "feature" };

/** No more: what else the player writes himself is what the maker has to read. It stays as it is when it is done again. */
export const redactReportText = (text: string): string =>
  text
    .replace(
      /(password"?[^\S\n]*[:=][^\S\n]*(?:\n[^\S\n]*)?"?)(?:(?<=")(?:\\.|[^"\\\n])*|\S+)/gi,
      "$1[redacted]",
    )
    .replace(BASE85_RE, "[redacted serial]")
    .replace(/[a-z]:\\Users\\[^\\/:*?"<>|\r\n]+/gi, "C:\\Users\\[redacted]")
    .replace(/"name"\s*:\s*"[^"]+"/gi, '"name":"[redacted]"')
    .replace(/selected_player"\s*:\s*"[^"]*"/gi, 'selected_player":"[redacted]"');

/** Of what the player has not written. */
export const redactDiagnostics = (text: string, players?: Iterable<string>): string =>
  redactReportText(redact(text, players));

export function reportText(fields: ReportFields, diagnostics?: string): string {
  const isFeature = fields.kind === "feature";
  const title = fields.title.trim().replace(/\s+/g, " ") || (isFeature ? "Feature request" : "Bug report");
  const sections = Object.entries(SECTIONS).map(
    ([field, label]) => `## ${label}\n${fields[field as keyof typeof SECTIONS].trim() || "_Not provided._"}`,
  );
  const parts = [
    `# ${title}`,
    `Type: ${isFeature ? "Feature request" : "Bug report"}`,
    "",
    ...sections,
    ...(diagnostics === undefined ? [] : ["## Redacted Diagnostics", diagnostics]),
  ];
  return redactReportText(parts.join("\n\n")).slice(0, MOST_CHARACTERS);
}

const yesOrNo = (value: unknown): string => (value === true ? "yes" : "no");
const known = (value: unknown): string => textOf(value) || "unknown";

export const versionLines = (info: Partial<VersionInfo>, tab: string): string[] => [
  `App version: ${known(info.appVersion)}`,
  `Package version: ${known(info.packageVersion)}`,
  `SDK mod version: ${known(info.sdkmodVersion)}`,
  `Resources version: ${known(info.resourcesVersion)}`,
  `Node.js: ${known(info.runtimeVersion)}`,
  `Platform: ${known(info.platform)} ${textOf(info.osRelease)}`.trimEnd(),
  `Packaged: ${yesOrNo(info.packaged)}`,
  `Current tab: ${known(tab)}`,
];

export function gameLines(status: Partial<BridgeStatus>): string[] {
  const diagnostics = recordOf(status.diagnostics);
  return [
    `Bridge online: ${yesOrNo(status.ok)}`,
    `Players loaded: ${status.players?.length ?? 0}`,
    `Bridge queue: ${numberOf(status.queue) ?? "unknown"}`,
    `ZORV mod version (running): ${known(diagnostics.zorv_mod_version)}`,
    `Quillarn available: ${yesOrNo(diagnostics.quillarn_available)}`,
    `BLImGui available: ${yesOrNo(diagnostics.blimgui_available)}`,
    `unrealsdk: ${known(diagnostics.unrealsdk_version)}`,
    `pyunrealsdk: ${known(diagnostics.pyunrealsdk_version)}`,
  ];
}

/** Cut only once it is redacted: half a code, or half a path, could no longer be told. */
export const logLines = (text: string, players: Iterable<string>): string[] => [
  "",
  "Recent filtered SDK log lines:",
  redactDiagnostics(text, players).slice(-MOST_LOG_CHARACTERS),
];
