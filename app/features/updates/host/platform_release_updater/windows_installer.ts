import { spawn } from "node:child_process";
import { randomBytes } from "node:crypto";
import { once } from "node:events";
import { access, mkdtemp, open, readFile, realpath, rename, writeFile } from "node:fs/promises";
import { dirname, join, win32 } from "node:path";
import { setTimeout as delay } from "node:timers/promises";
import { windowsProgram } from "../../../../desktop/system/commands.ts";
import { isHeld, onceFree, readWhole } from "../../../../host/files/held_files.ts";
import { sha256File } from "../../../../host/files/sha256_file.ts";
import { cleanEnvironment } from "../../../../host/launch/clean_environment.ts";
import { shippedFolder } from "../../../../host/launch/product_identity.ts";
import { codeOf } from "../../../../shared/errors.ts";
import { FAILURE_FILE } from "./failed_update.ts";
import { expectOwnFiles } from "./package_files.ts";
import type { PackageInstaller } from "./release_updater.ts";
import { encoded, WINDOWS_BOOTSTRAP_SCRIPT, WINDOWS_HANDOFF_SCRIPT } from "./windows_scripts.ts";

/** PowerShell's first start, with a virus scanner that reads along, can take a slow machine half a minute. */
const BOOTSTRAP_MS = 60_000;
const READY_MS = 60_000;

interface Start {
  executable: string;
  handOffs: string;
}

/** Runs the release's installer over the folder of the application, as soon as that has ended. */
export const windowsInstaller = ({ executable, handOffs }: Start): PackageInstaller => ({
  system: "Windows",
  async stage(installer, release) {
    const expectPlace = () => expectOwnFiles(dirname(executable), ["resources"]);
    await expectPlace();
    const sha256 = release.selected.digest.replace("sha256:", "");
    return {
      path: installer,
      release,
      isWhole: () =>
        sha256File(installer).then(
          (found) => found === sha256,
          (error) => {
            // What another program still reads is there.
            if (isHeld(error)) throw error;
            return false;
          },
        ),
      async handOver() {
        // The player may have waited for days, and put something there.
        await expectPlace();
        await handOver({ installer, sha256, executable, handOffs });
      },
    };
  },
});

interface HandOff extends Start {
  installer: string;
  sha256: string;
}

/**
 * Exactly one helper installs, exactly once: it has to prove that it runs, and goes on only when it is given back the
 * same token. Until then the application stays open, and the player can try again.
 */
async function handOver({ installer, sha256, executable, handOffs }: HandOff): Promise<void> {
  const running = await realpath(executable);
  const target = win32.dirname(running);
  await access(join(shippedFolder(running) ?? target, "dist", "main.js"));
  const folder = await mkdtemp(handOffs);
  const inFolder = (name: string) => join(folder, name);
  const script = inFolder("install-update.ps1");
  await writeFile(script, WINDOWS_HANDOFF_SCRIPT);
  const readyToken = randomBytes(24).toString("hex");
  const readyFile = inFolder("helper-ready.txt");
  const authorizeFile = inFolder("activate-authorized.txt");
  const payload = encoded({
    ...windowsHandoffPayload(installer, running, target, process.pid, inFolder(FAILURE_FILE)),
    sha256,
    readyToken,
    readyFile,
    authorizeFile,
  });

  const bootstrap = inFolder("bootstrap-update.ps1");
  await writeFile(bootstrap, WINDOWS_BOOTSTRAP_SCRIPT);
  // PowerShell gives up on a script that a virus scanner still holds.
  await Promise.all([script, bootstrap].map(readWhole));
  const helper = {
    script,
    payload,
    stdout: inFolder("helper.stdout.txt"),
    stderr: inFolder("helper.stderr.txt"),
    pidFile: inFolder("helper-pid.txt"),
  };
  await runWindowsBootstrap([bootstrap, encoded(helper)], folder);
  await waitForWindowsHelperReady(readyFile, readyToken, folder);

  const pending = inFolder("activate-authorized.pending");
  await writeFile(pending, readyToken, { flag: "wx" });
  await onceFree(pending, () => rename(pending, authorizeFile));
}

/** What the helper needs to know to install the update. */
function windowsHandoffPayload(
  installer: string,
  executable: string,
  target: string,
  waitPid: number,
  errorLog: string,
) {
  if (!win32.isAbsolute(target) || /["\r\n]/.test(target)) {
    throw new Error("Invalid Windows installation directory.");
  }
  // The installer takes all that follows as the folder, and would take quotes for a part of it.
  return { installer, executable, target, waitPid, errorLog, elevate: true, arguments: `/S /D=${target}` };
}

async function runWindowsBootstrap(script: string[], folder: string): Promise<void> {
  const diagnostics = `Diagnostics: ${folder}`;
  const output = await open(join(folder, "bootstrap.stdout.txt"), "wx");
  const errors = await open(join(folder, "bootstrap.stderr.txt"), "wx");
  try {
    const powershell = windowsProgram("System32\\WindowsPowerShell\\v1.0\\powershell.exe", process);
    const flags = ["-NoProfile", "-NonInteractive", "-ExecutionPolicy", "Bypass", "-File"];
    const child = spawn(powershell, [...flags, ...script], {
      cwd: folder,
      env: cleanEnvironment(),
      stdio: ["ignore", output.fd, errors.fd],
      windowsHide: true,
    });
    const ended = once(child, "exit", { signal: AbortSignal.timeout(BOOTSTRAP_MS) });
    const [code, signal] = await ended.catch((error) => {
      if (error.name !== "AbortError") throw error;
      child.kill();
      throw new Error(`Windows update bootstrap startup timed out. ${diagnostics}`);
    });
    if (code !== 0) throw new Error(`Windows update bootstrap exited ${code} (${signal}). ${diagnostics}`);
  } finally {
    await Promise.all([output.close(), errors.close()]);
  }
}

async function waitForWindowsHelperReady(file: string, token: string, folder: string): Promise<void> {
  for (const end = Date.now() + READY_MS; Date.now() < end; await delay(50)) {
    const text = await readFile(file, "utf8").catch((error) => {
      // Windows keeps it from us for the moment in which it is written.
      if (codeOf(error) === "ENOENT" || isHeld(error)) return "";
      throw error;
    });
    if (text.trim() === token) return;
  }
  throw new Error(
    `Windows update helper did not acknowledge startup. The app remains open; diagnostics: ${folder}`,
  );
}
