/**
 * Installs the application for the user who runs it, without an administrator: a copy of the file that he has downloaded,
 * what starts it, and the game's side where he wants it. Each run brings in order whatever is not.
 */

import { spawn } from "node:child_process";
import { randomUUID } from "node:crypto";
import { once } from "node:events";
import { access, mkdir, readFile, readlink, realpath } from "node:fs/promises";
import { basename, dirname, isAbsolute, join } from "node:path";
import { cleanEnvironment } from "../../../host/launch/clean_environment.ts";
import { messageOf } from "../../../shared/errors.ts";
import { parseJsonText } from "../../../shared/json_text.ts";
import { recordOf, textOf } from "../../../shared/loose_values.ts";
import { sha256 } from "../../../shared/sha256.ts";
import {
  type Bootstrap,
  bl4GameRootCandidates,
  type GameTools,
  gameIntegration,
  isBl4Root,
  normalizeToGameRoot,
  type OwnProcess,
  ownProcesses,
  settingsOf,
} from "../../game_files/host/index.ts";
import type { GameSetupResult, LinuxSetupProgress } from "../../game_files/shared/index.ts";
import type { LinuxInstallResult, LinuxSetupInspection, SetupChoice } from "../shared/setup_operations.ts";
import { appEntry, launcherScript, setupEntry } from "./desktop_entries.ts";
import { type InstallLocations, locations } from "./install_locations.ts";
import { type LinuxInstallReceipt, readReceipt } from "./install_receipt.ts";
import { currentText, putFile, refuseLink } from "./own_files.ts";

interface Surroundings {
  tools: GameTools;
  /** Holds all that ships with the application. */
  resources: string;
  /** The part of it that is data. */
  appResources: string;
  /** The part of it that Python runs. */
  toolFolder: string;
  /** The one file that the user has started; empty when the application did not come as one. */
  imagePath: string;
}

export type SetupService = ReturnType<typeof createService>;

const ELF = Buffer.from("\x7fELF", "latin1");

const PROBE_MS = 30_000;

const DECLINED: GameSetupResult = {
  state: "skipped",
  message: "Desktop app installed. You can run Setup again later to add game integration.",
};

export function createService({ tools, resources, appResources, toolFolder, imagePath }: Surroundings) {
  const { machine, games, shipped } = tools;
  const { home } = machine;
  const bootstrap: Bootstrap = {
    python: join(resources, "python/bin/python3"),
    script: join(toolFolder, "linux_bootstrap.py"),
    appFolder: dirname(resources),
  };

  async function packageVersion(): Promise<string> {
    const manifest = await readFile(join(appResources, "releases/latest.json"), "utf8");
    return textOf(recordOf(parseJsonText(manifest)).package_version);
  }

  /** A folder that can't be read is no game that could be set up. */
  async function gamesHere(lastRoot = ""): Promise<string[]> {
    // Where the one that he has chosen in the application is missing, another takes its place unasked.
    const extraRoots = [lastRoot, normalizeToGameRoot(await tools.remembered())];
    const candidates = bl4GameRootCandidates({ ...machine, extraRoots }).map(async (root) =>
      (await isBl4Root(root).catch(() => false)) ? realpath(root) : "",
    );
    return [...new Set(await Promise.all(candidates))].filter(Boolean);
  }

  async function checkRequirements(): Promise<void> {
    const { python, script, appFolder } = bootstrap;
    // "-I": what the user has set for a Python of his own is no part of ours.
    const probe = { file: python, args: ["-I", script, "--app-dir", appFolder, "--probe-only"] };
    const { ok, missing, error } = recordOf(parseJsonText(await machine.run(probe, PROBE_MS)));
    if (ok !== true || (Array.isArray(missing) && missing.length)) {
      throw new Error(
        textOf(error) || "Desktop requirements are missing. Reopen the installer to repair them.",
      );
    }
    const { modFile, quillarn, oak2Zip, dashboard } = shipped;
    const files = [modFile, join(quillarn, "__init__.py"), oak2Zip, join(dashboard, "manifest.json")];
    await Promise.all(files.map((file) => access(file)));
  }

  async function readImage(): Promise<Buffer> {
    if (machine.userId === 0) {
      throw new Error(
        "Run Setup as your normal desktop user. Only missing system packages need administrator approval.",
      );
    }
    if (!isAbsolute(imagePath)) throw new Error("Run the downloaded ZORV AppImage to install it.");
    const image = await readFile(await realpath(imagePath));
    if (image.subarray(0, ELF.length).equals(ELF)) return image;
    throw new Error("The installer AppImage is not a valid executable file.");
  }

  /** The application is there by then: nothing about the game takes it away again. */
  async function setUpGame(
    { gameRoot, setupGame }: SetupChoice,
    backupFolder: string,
    onProgress: (progress: LinuxSetupProgress) => void,
  ): Promise<GameSetupResult> {
    if (!setupGame) return DECLINED;
    try {
      return await gameIntegration(tools, { gameRoot, backupFolder, bootstrap, onProgress });
    } catch (error) {
      const message = `Desktop installation succeeded. Game setup needs attention: ${messageOf(error)}`;
      return { state: "pending", message, root: gameRoot };
    }
  }

  /** Whether it is the game of the last run. Whoever has chosen none leaves that as it is. */
  async function isLastGame(root: string | undefined): Promise<boolean> {
    if (!root) return true;
    const last = await readReceipt(home).catch(() => undefined);
    const folders = [root, last?.game.root ?? ""].map((folder) => realpath(folder).catch(() => folder));
    return new Set(await Promise.all(folders)).size === 1;
  }

  async function putStarters(
    places: InstallLocations,
    { root, prefix }: GameSetupResult,
    backupFolder: string,
  ) {
    const { image, launcher, desktop, setupDesktop } = places;
    // The saves that the launcher names are those of the game that was set up last.
    const before = (await isLastGame(root)) ? await currentText(launcher) : "";
    const script = launcherScript(image, prefix, before);
    await putFile(launcher, script, 0o755, backupFolder);
    await putFile(desktop, appEntry(places), 0o644, backupFolder);
    await putFile(setupDesktop, setupEntry(places), 0o644, backupFolder);
  }

  /** Of the application, which runs once for each user: another launch would only show its window. */
  async function runsAnotherVersion(): Promise<boolean> {
    const { execPath } = process;
    const programOf = async (running: OwnProcess) =>
      settingsOf(running, "HOME").includes(home) ? readlink(join(running.folder, "exe")) : "";
    // Some end while they are looked at.
    const programs = ownProcesses(machine).processes.map((running) => programOf(running).catch(() => ""));
    return (await Promise.all(programs)).some(
      (program) => basename(program) === basename(execPath) && program !== execPath,
    );
  }

  return {
    async inspect(): Promise<LinuxSetupInspection> {
      const { root } = locations(home);
      const receipt = await readReceipt(home).catch(() => undefined);
      // One that no launcher knows was chosen by hand, and may still have something left open.
      const candidates = await gamesHere(receipt?.game.root);
      return {
        ok: true,
        version: await packageVersion(),
        installRoot: root,
        gameCandidates: candidates.map((game) => ({ root: game, label: game })),
        gameRunning: await games.isRunning(),
      };
    },

    async install(
      choice: SetupChoice,
      onProgress: (progress: LinuxSetupProgress) => void,
    ): Promise<LinuxInstallResult> {
      let failure = "";
      try {
        const places = locations(home);
        const image = await readImage();
        onProgress({ message: "Checking the bundled app and desktop requirements…", percent: 10 });
        await checkRequirements();
        const version = await packageVersion();
        await refuseLink(places.root);
        await mkdir(places.root, { recursive: true });
        const installedAt = new Date().toISOString();
        const run = `${installedAt.replaceAll(":", "-")}-${randomUUID()}`;
        const backupFolder = join(places.backups, run);

        onProgress({ message: "Installing ZORV and its bundled Python runtime…", percent: 35 });
        await putFile(places.image, image, 0o755, backupFolder);
        failure = "Some app files were installed, but setup could not finish. ";
        const icon = await readFile(join(appResources, "linux-setup/icon.png")).catch(() => undefined);
        if (icon) await putFile(places.icon, icon, 0o644, backupFolder);
        const game = await setUpGame(choice, join(backupFolder, "game"), onProgress);
        await putStarters(places, game, backupFolder);
        const receipt: LinuxInstallReceipt = {
          schema: 1,
          version,
          appPath: places.image,
          installedAt,
          sha256: await sha256(image),
          game,
        };
        // Last: until it is there, the next start offers to go on.
        await putFile(places.receipt, `${JSON.stringify(receipt, null, 2)}\n`, 0o600, backupFolder);
        onProgress({
          message:
            game.state === "installed" ? "ZORV and game integration are installed." : "ZORV is installed.",
          percent: 100,
        });
        return {
          ok: true,
          game,
          message:
            "Open ZORV from your applications menu. Use ZORV Setup there to finish or repair game integration.",
        };
      } catch (error) {
        return { ok: false, message: failure + messageOf(error) };
      }
    },

    /** Settles once it has started. */
    async launchInstalled(): Promise<void> {
      const { launcher } = locations(home);
      await access(launcher);
      if (await runsAnotherVersion()) {
        throw new Error("Another version of ZORV is still open. Close it, then launch this one.");
      }
      const app = spawn(launcher, {
        // The launcher that has started the set-up may have named another game's saves.
        env: { ...cleanEnvironment(), HOME: home, ZORV_SAVE_ROOT: undefined },
        cwd: home,
        detached: true,
        stdio: "ignore",
      });
      await once(app, "spawn");
      app.unref();
    },
  };
}
