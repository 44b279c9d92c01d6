import { removeFile } from "../../../host/files/held_files.ts";
import { writeFileWhole } from "../../../host/files/write_whole.ts";
import { storedTime } from "../../../host/profile_stores/stored_fields.ts";
import type { FailureReportingChoice, FailureReportingPrefs } from "../shared/failure_reporting.ts";
import { readPlainFile, statOf } from "./plain_files.ts";

const MAX_BYTES = 64 * 1024;

/** Whatever can't be understood is no consent. */
export async function preferences(path: string): Promise<FailureReportingPrefs> {
  try {
    const file = await readPlainFile(path, MAX_BYTES);
    const stored = JSON.parse(file?.bytes.toString() ?? "null");
    if (file && stored?.version === 1 && stored.enabled === true) {
      const enabledAt = storedTime(stored.enabledAt, file.modifiedAt);
      return { enabled: true, includeDumps: stored.includeDumps === true, enabledAt };
    }
  } catch {
    // Not readable, or no JSON.
  }
  return { enabled: false, includeDumps: false, enabledAt: "" };
}

/** Runs within `queueSettingsWrite`. */
export async function setPreferences(
  path: string,
  { enabled, includeDumps }: FailureReportingChoice,
  now: Date,
): Promise<FailureReportingPrefs> {
  if ((await statOf(path))?.isSymbolicLink()) throw new Error("Reporting preference path is a link");
  const before = await preferences(path);
  const enabledAt = enabled ? before.enabledAt || now.toISOString() : "";
  const stored = { version: 1, enabled, includeDumps, enabledAt };
  await writeFileWhole(path, JSON.stringify(stored), { mode: 0o600 }).catch((error) => {
    if (enabled) throw error;
    // No file is no consent: a full disk must not bring it back at the next start.
    return removeFile(path);
  });
  return stored;
}
