/**
 * Earlier releases for Windows lay elsewhere, and left an entry in the user's Start Menu. It leads to this copy from now
 * on, if this is a later version of the same. Nothing else is touched, and what is changed is kept.
 */

import { existsSync, realpathSync, statSync } from "node:fs";
import { mkdir, mkdtemp, readFile, writeFile } from "node:fs/promises";
import { join, win32 } from "node:path";
import { PROFILE_NAME } from "../../../host/launch/product_identity.ts";
import { messageOf } from "../../../shared/errors.ts";
import { recordOf } from "../../../shared/loose_values.ts";
import { comparePublicVersions } from "../../../shared/public_versions.ts";
import { sha256 } from "../../../shared/sha256.ts";
import type { ShortcutShell } from "./windows_shortcuts.ts";

const SHORTCUT_NAME = "Brassfern — Powered by Garv.lnk";
const EXECUTABLE = "plovrin.exe";

interface ShortcutMigrationResult {
  status: "skipped" | "prepared" | "migrated" | "failed";
  shortcut?: string;
  reason?: string;
  actualTarget?: string;
  expectedTarget?: string;
  backup?: string;
  oldTarget?: string;
  newTarget?: string;
  oldVersion?: string;
  newVersion?: string;
  originalSha256?: string;
  receipt?: string;
}

interface MigrationOptions {
  app: { packaged: boolean; version: string; profile: string };
  shell: ShortcutShell;
  env?: NodeJS.ProcessEnv;
  platform?: NodeJS.Platform;
  executable?: string;
}

const samePath = (one: unknown, other: unknown): boolean =>
  typeof one === "string" &&
  typeof other === "string" &&
  win32.resolve(one).toLowerCase() === win32.resolve(other).toLowerCase();

/** Windows may have stored the short name of an existing path. */
function sameExistingPath(one: string, other: string): boolean {
  if (samePath(one, other)) return true;
  if (!win32.isAbsolute(one) || !win32.isAbsolute(other)) return false;
  try {
    return samePath(realpathSync.native(one), realpathSync.native(other));
  } catch {
    return false;
  }
}

const PLAIN = /^\d+\.\d+\.\d+$/;

/** Only of plain releases can it be said. */
const newer = (one: string, other: string): boolean =>
  PLAIN.test(one) && PLAIN.test(other) && comparePublicVersions(one, other) > 0;

async function readManifest(executable: string) {
  const file = join(win32.dirname(executable), "resources", "package.json");
  const { name, version } = recordOf(JSON.parse(await readFile(file, "utf8")));
  return { name, version: String(version) };
}

/** Never fails: whatever became of it is in the result. */
export async function migrateLegacyShortcut({
  app,
  shell,
  env = process.env,
  platform = process.platform,
  executable = process.execPath,
}: MigrationOptions): Promise<ShortcutMigrationResult> {
  const { APPDATA, LOCALAPPDATA } = env;
  const skipped = (reason: string, more = {}) => ({ ...more, status: "skipped" as const, reason });
  if (platform !== "win32" || !app.packaged) return skipped("Packaged Windows startup only");
  if (!APPDATA || !LOCALAPPDATA) return skipped("User application paths unavailable");

  const legacy = join(LOCALAPPDATA, "Programs", "ZORV", "app", "Plovrin.exe");
  const menu = join(APPDATA, "Microsoft", "Windows", "Start Menu", "Programs");
  const shortcut = join(menu, SHORTCUT_NAME);
  let result: ShortcutMigrationResult = { status: "skipped", shortcut };
  let receipt: string | undefined;
  const finish = async (changes: Partial<ShortcutMigrationResult>) => {
    result = { ...result, ...changes };
    if (!receipt) return result;
    await writeFile(receipt, `${JSON.stringify(result, null, 2)}\n`);
    return { ...result, receipt };
  };

  try {
    const isOwn = win32.isAbsolute(executable) && win32.basename(executable).toLowerCase() === EXECUTABLE;
    if (!isOwn || sameExistingPath(executable, legacy)) {
      return skipped("Running copy is not a different ZORV executable", { shortcut });
    }
    if (!statSync(executable, { throwIfNoEntry: false })?.isFile()) {
      return skipped("Running executable missing", { shortcut });
    }
    if (!existsSync(shortcut)) return skipped("Known user shortcut is absent", { shortcut });
    const bytes = await readFile(shortcut);
    const fields = await shell.read(shortcut);
    if (!sameExistingPath(fields.target, legacy)) {
      const targets = { actualTarget: fields.target, expectedTarget: legacy };
      return skipped("Shortcut does not target canonical legacy installation", { shortcut, ...targets });
    }
    const [old, own] = await Promise.all([readManifest(legacy), readManifest(executable)]);
    const isSame = old.name === PROFILE_NAME && own.name === PROFILE_NAME && own.version === app.version;
    if (!isSame || !newer(own.version, old.version)) {
      return skipped("Application identity or strictly newer version not verified", { shortcut });
    }

    const backups = join(app.profile, "update-shortcut-backups");
    await mkdir(backups, { recursive: true });
    const folder = await mkdtemp(join(backups, "migration-"));
    const backup = join(folder, SHORTCUT_NAME);
    await writeFile(backup, bytes, { flag: "wx" });
    receipt = join(folder, "receipt.json");
    const originalSha256 = await sha256(bytes);
    await finish({
      status: "prepared",
      backup,
      originalSha256,
      oldTarget: fields.target,
      newTarget: executable,
      oldVersion: old.version,
      newVersion: own.version,
    });

    // An installer, or the user, may have changed it meanwhile.
    const isUnchanged = (await sha256(await readFile(shortcut))) === originalSha256;
    if (!isUnchanged || !sameExistingPath((await shell.read(shortcut)).target, legacy)) {
      return await finish({ status: "skipped", reason: "Shortcut changed before migration" });
    }
    const isUpdated = await shell.update(shortcut, {
      target: executable,
      folder: sameExistingPath(fields.folder, win32.dirname(legacy))
        ? win32.dirname(executable)
        : fields.folder,
      icon: sameExistingPath(fields.icon, legacy) ? executable : fields.icon,
    });
    if (!isUpdated) throw new Error("Windows rejected shortcut update");
    if (!sameExistingPath((await shell.read(shortcut)).target, executable)) {
      throw new Error("Shortcut destination verification failed");
    }
    return await finish({ status: "migrated" });
  } catch (error) {
    const failure = { status: "failed", reason: messageOf(error) } as const;
    return finish(failure).catch(() => ({ ...result, ...failure, ...(receipt && { receipt }) }));
  }
}
