/** The SDK keeps each mod's settings in a file of its own; one of them says whether the mod is on. */

import { realpath, stat } from "node:fs/promises";
import { join } from "node:path";
import { hasContents } from "../../../../host/files/entries.ts";
import { readWhole } from "../../../../host/files/held_files.ts";
import { codeOf } from "../../../../shared/errors.ts";
import { withJsonMember } from "../../../../shared/json_member.ts";
import { parseJsonText } from "../../../../shared/json_text.ts";
import { isRecord } from "../../../../shared/plain_data.ts";
import type { EnableModsResult, ModEnabledState, RequiredModsReport } from "../../shared/index.ts";
import type { FileChange, Step } from "./file_changes.ts";

const REQUIRED_ENABLED_MODS = [
  { moduleName: "Plovrin", label: "Plovrin", file: "Plovrin.sdkmod" },
  { moduleName: "Quillarn", label: "Quillarn", file: "Quillarn/__init__.py" },
];

export const settingsFolder = (sdkMods: string): string => join(sdkMods, "settings");
export const settingsFile = (sdkMods: string, moduleName: string): string =>
  join(settingsFolder(sdkMods), `${moduleName}.json`);

/** May begin a file of Windows, and stays there. */
const MARK = "\uFEFF";

interface SdkSettings {
  /** None when there is no such file. */
  raw: Buffer | undefined;
  text: string;
  settings: Record<string, unknown>;
}

async function readSdkSettings(path: string): Promise<SdkSettings> {
  let raw: Buffer;
  try {
    raw = await readWhole(path);
  } catch (error) {
    if (codeOf(error) === "ENOENT") return { raw: undefined, text: "", settings: {} };
    throw new Error(`Cannot read ${path}. Check its permissions and retry. ${codeOf(error)}`);
  }
  try {
    const text = new TextDecoder("utf-8", { fatal: true, ignoreBOM: true }).decode(raw);
    // A power cut may empty a file, or fill it with zeros: there is nothing to preserve then.
    if (/^[\0\s]*$/.test(text)) return { raw, text: "", settings: {} };
    const settings = parseJsonText(text);
    if (isRecord(settings)) return { raw, text, settings };
  } catch {
    // It says the same as for what is no record.
  }
  throw new Error(
    `Repair or restore ${path} as a UTF-8 JSON object and retry. The original settings were preserved.`,
  );
}

/** Never fails. */
export async function readModEnabledState(sdkMods: string, moduleName: string): Promise<ModEnabledState> {
  const path = settingsFile(sdkMods, moduleName);
  try {
    const { text, settings } = await readSdkSettings(path);
    // One that was emptied says as little as none.
    const available = text !== "";
    return { available, enabled: Boolean(settings.enabled), path, settings: available ? settings : null };
  } catch (error) {
    return { available: true, enabled: false, path, settings: null, error: (error as Error).message };
  }
}

export async function requiredModsStatus(sdkMods: string): Promise<RequiredModsReport> {
  const mods = await Promise.all(
    REQUIRED_ENABLED_MODS.map(async ({ moduleName, label, file }) => ({
      moduleName,
      label,
      installed: await hasContents(join(sdkMods, file)),
      ...(await readModEnabledState(sdkMods, moduleName)),
    })),
  );
  const allInstalled = mods.every(({ installed }) => installed);
  const allEnabled = mods.every(({ enabled }) => enabled);
  const ok = allInstalled && allEnabled;
  const message = ok
    ? "Required ZORV mods are installed and marked enabled."
    : "One or more required ZORV mods are missing or not marked enabled.";
  return { ok, allInstalled, allEnabled, mods, message };
}

/** Turns one mod on. Fails for a file that can't be read, which stays as it is. */
export async function planEnabled(sdkMods: string, moduleName: string): Promise<FileChange[]> {
  const path = settingsFile(sdkMods, moduleName);
  const { raw, text, settings } = await readSdkSettings(path);
  if (settings.enabled === true) return [];
  const mark = text.startsWith(MARK) ? MARK : "";
  const contents = Buffer.from(mark + withJsonMember(text.slice(mark.length), "enabled", true));
  if (!raw) return [{ path, contents, before: undefined, mode: 0o600 }];
  // A file that is linked from elsewhere changes there.
  const place = await realpath(path);
  return [{ path: place, contents, before: raw, mode: (await stat(place)).mode & 0o777 }];
}

export async function planRequiredMods(sdkMods: string): Promise<Step> {
  const changes = await Promise.all(
    REQUIRED_ENABLED_MODS.map(({ moduleName }) => planEnabled(sdkMods, moduleName)),
  );
  return {
    changes: changes.flat(),
    changed: (path) => `Settings changed during installation. Review ${path} and retry.`,
  };
}

/** What has come of it, as the files tell. */
export async function enabledMods(sdkMods: string, failure = ""): Promise<EnableModsResult> {
  const { mods } = await requiredModsStatus(sdkMods);
  const enabled = mods.filter(({ settings }) => settings?.enabled === true);
  const names = enabled.map(({ moduleName }) => moduleName).join(", ");
  return {
    ok: !failure,
    path: sdkMods,
    settingsDir: settingsFolder(sdkMods),
    mods: enabled.map(({ moduleName, label, path }) => ({ moduleName, label, path, enabled: true })),
    message: failure || `Enabled ${names} via sdk_mods/settings/*.json.`,
  };
}
