/**
 * Puts all that the application needs into a game's folder. What stands in the way is found before the first write; the
 * player's own spawning mod and damaged settings of the mods stop only what comes after them.
 */

import { dirname, join } from "node:path";
import { messageOf } from "../../../../shared/errors.ts";
import type {
  EnableModsResult,
  Oak2InstallResult,
  SdkInstallReply,
  SdkManagerOptions,
  SdkManagerReply,
  SdkModsReply,
} from "../../shared/index.ts";
import type { FindTarget } from "../find_target.ts";
import type { GameMachine } from "../game_machine.ts";
import { SDK_MODS } from "../game_root.ts";
import { GameBusy } from "../running/game_idle.ts";
import type { RunningGames } from "../running/running_games.ts";
import type { Shipped } from "../shipped.ts";
import { isQuillarn, type StackReport } from "../stack_report.ts";
import type { GameFolders } from "./game_folder.ts";
import { planModFile } from "./mod_file.ts";
import { enabledMods, planRequiredMods } from "./mod_settings.ts";
import { buildOak2CopyPairs, inspectOak2Install, planOak2 } from "./oak2_install.ts";
import { bundledOak2, ensureOak2ZipCached, OAK2_LICENSE_SPDX } from "./oak2_release.ts";
import { planPak } from "./pak_install.ts";
import { planQuillarn } from "./quillarn_install.ts";

interface Tools {
  machine: GameMachine;
  games: RunningGames;
  shipped: Shipped;
  profile: string;
  findTarget: FindTarget;
  report: StackReport;
  folders: GameFolders;
  /** Hears of each game that the user has had made ready. */
  installed?(gameRoot: string): unknown;
}

export function createStackInstall(tools: Tools) {
  const { machine, games, shipped, profile, findTarget, report, folders } = tools;
  const sources = () => ({
    publisher: shipped.publisher,
    bundledZip: shipped.oak2Zip,
    cacheFolder: join(profile, "oak2-cache"),
  });

  const shippedOak2 = () => bundledOak2(sources());
  const downloadedOak2 = () => ensureOak2ZipCached(sources());

  /** Finds the game's folder for an installation. Fails with what the player has to do first. */
  async function prepare(sdkModsPath: string | undefined, what: string, allowGameRunning?: boolean) {
    const gameWasRunning = await games.isRunning();
    // Only Windows can replace the files of a running game.
    if (gameWasRunning && !(allowGameRunning === true && machine.platform === "win32")) {
      throw new Error(closeTheGame(what));
    }
    const target = await findTarget(sdkModsPath);
    if (!target.ok) throw new Refusal(target);
    return { gameWasRunning, gameRoot: target.gameRoot ?? "", path: target.path };
  }

  async function installBundledSdkMods(
    sdkModsPath?: string,
    { allowGameRunning }: SdkManagerOptions = {},
    archive = shippedOak2,
  ): Promise<SdkInstallReply> {
    const bundled = await report.bundledSdkmodInfo();
    if (!bundled.available) throw new Error("Bundled Plovrin.sdkmod was not found in this app build.");
    if (!(await isQuillarn(shipped.quillarn))) {
      throw new Error("Bundled Quillarn folder was not found in this app build.");
    }
    const { gameRoot, path, gameWasRunning } = await prepare(
      sdkModsPath,
      "or updating the SDK mod",
      allowGameRunning,
    );

    const reply = await folders.open<SdkInstallReply>(gameRoot, async ({ wasCutOff, write }) => {
      const oak2 = await planOak2({ gameRoot, wasCutOff, sources: sources(), archive });
      if (oak2.isRefused) return oak2.result(false);
      const pak = await planPak(shipped.dashboard, gameRoot);
      const { step: modFile, backup: modBackup } = await planModFile(shipped.modFile, path);
      const steps = [...oak2.steps, pak.step, modFile];
      /** What stands in the way here keeps the player from nothing that comes before it. */
      const planRest = async () => {
        const { earlierQuillarnSha256 } = shipped.publisher;
        steps.push(await planQuillarn(shipped.quillarn, join(path, "Quillarn"), earlierQuillarnSha256));
        steps.push(await planRequiredMods(path));
      };
      const problem = await planRest().then(() => "", messageOf);
      const elevated = await write(...steps);
      if (problem) return { ok: false, path, message: problem, runtime: await oak2.result(elevated) };

      const installed = await report.sdkModsPathInfo(path);
      const isDone =
        installed.installedSdkmod?.matchesBundled === true && installed.requiredMods?.ok === true;
      const open = "Borderlands 4 was open; fully restart the game before testing live actions.";
      const message = isDone
        ? `Plovrin.sdkmod and Quillarn installed/updated and marked enabled${gameWasRunning ? `. ${open}` : " in sdk_mods/settings."}`
        : "Game integration verification failed. The update is not complete.";
      return {
        ...installed,
        ok: isDone,
        message,
        gameWasRunning,
        modBackup,
        pak: pak.result,
        sha256: installed.installedSdkmod?.sha256 ?? "",
        runtime: await oak2.result(elevated),
        enabledMods: await enabledMods(path),
      };
    });
    if (reply.ok) await tools.installed?.(gameRoot);
    return reply;
  }

  /** Where nothing of it is, installs the SDK manager, and the rest with it. */
  async function installOak2SdkManager(
    sdkModsPath?: string,
    { allowGameRunning = false, dryRun = false, installZorv = true }: SdkManagerOptions = {},
  ): Promise<SdkManagerReply> {
    const { gameRoot, path, gameWasRunning } = await prepare(
      sdkModsPath,
      "oak2-mod-manager",
      allowGameRunning,
    );
    // In one go: where an administrator has to allow it, Windows asks the player each time.
    const sdkModInstall =
      dryRun || !installZorv
        ? null
        : await told(() => installBundledSdkMods(path, { allowGameRunning: true }, downloadedOak2));
    if (sdkModInstall && !sdkModInstall.runtime) return sdkModInstall;
    const oak2Install = sdkModInstall?.runtime ?? (await installManagerAlone(gameRoot, dryRun));
    if (!oak2Install.ok && !dryRun) return oak2Install;

    const enabling = dryRun || installZorv ? sdkModInstall?.enabledMods : await enableRequiredMods(path);
    const detection = await report.detectOak2Status(path);
    const { sdkProject: repoUrl, sdkLicense: licenseUrl } = shipped.publisher;
    const restart = gameWasRunning
      ? "Borderlands 4 was open; fully restart the game after install."
      : "Restart Borderlands 4 so oak2 and ZORV load.";
    const messages = [
      oak2Install.message,
      ...(dryRun ? [] : [sdkModInstall?.message, enabling?.ok === false && enabling.message, restart]),
    ];
    const isDone = detection.hasOak2 === true && enabling?.ok !== false && sdkModInstall?.ok !== false;
    return {
      ok: dryRun ? oak2Install.ok : isDone,
      gameWasRunning,
      gameRoot,
      oak2Install,
      sdkModInstall,
      detection,
      enabledMods: enabling ?? null,
      noticePath: oak2Install.noticePath ?? "",
      license: { spdx: OAK2_LICENSE_SPDX, repoUrl, licenseUrl },
      message: messages.filter(Boolean).join(" "),
    };
  }

  /** With `dryRun`, it only says what it would do. */
  async function installManagerAlone(gameRoot: string, dryRun: boolean): Promise<Oak2InstallResult> {
    const plan = (wasCutOff: boolean) =>
      planOak2({ gameRoot, wasCutOff, sources: sources(), archive: downloadedOak2 });
    if (!dryRun) {
      return folders.open(gameRoot, async ({ wasCutOff, write }) => {
        const { steps, result } = await plan(wasCutOff);
        return result(await write(...steps));
      });
    }
    const { zipPath, result } = await plan(false);
    if (!zipPath) return result(false);
    return {
      ok: true,
      dryRun: true,
      gameRoot,
      sdkModsPath: join(gameRoot, SDK_MODS),
      copyPairs: buildOak2CopyPairs(gameRoot),
      zipPath,
      sha256: shipped.publisher.sdkArchiveSha256,
      message: "Dry-run: oak2 zip verified; no files were written to the game folder.",
    };
  }

  async function enableRequiredMods(sdkMods: string): Promise<EnableModsResult> {
    const enable = async () => folders.change(dirname(sdkMods), await planRequiredMods(sdkMods));
    return enabledMods(sdkMods, await enable().then(() => "", messageOf));
  }

  return {
    installBundledSdkMods: (path?: string, options?: SdkManagerOptions) =>
      told(() => installBundledSdkMods(path, options)),
    installOak2SdkManager: (path?: string, options?: SdkManagerOptions) =>
      told(() => installOak2SdkManager(path, options)),
    enableRequiredMods,

    /** Whether the player has a part of the SDK manager that is not ours: nothing is ever installed over it. */
    async refusesSdkManager(gameRoot: string): Promise<boolean> {
      const { present, markers } = await inspectOak2Install(gameRoot, shipped.publisher);
      if (present || !Object.values(markers).includes(true)) return false;
      const wasCutOff = await folders.wasCutOff(gameRoot);
      const plan = planOak2({ gameRoot, wasCutOff, sources: sources(), archive: shippedOak2 });
      return plan.then(
        ({ isRefused }) => isRefused,
        () => false,
      );
    },

    /** Goes on with what was cut off, as by a power failure, and tells how that went. */
    async finish(): Promise<string[]> {
      const outcomes: string[] = [];
      for (const gameRoot of await folders.cutOff()) {
        const { ok, message } = await told(() => installBundledSdkMods(join(gameRoot, SDK_MODS)));
        outcomes.push(`An installation was cut off in ${gameRoot}. ${ok ? "It is complete now." : message}`);
      }
      return outcomes;
    },
  };
}

/** The player has to do something first; nothing was written. */
class Refusal extends Error {
  readonly reply: SdkModsReply;

  constructor(reply: SdkModsReply) {
    super(reply.message);
    this.reply = reply;
  }
}

const closeTheGame = (what: string): string =>
  `Borderlands 4 is running or its stopped state could not be verified. Close the game before installing ${what}.`;

/** Whatever goes wrong is said in the reply: whoever asked waits for one. */
async function told<Reply extends SdkModsReply>(
  install: () => Promise<Reply>,
): Promise<Partial<Reply> & SdkModsReply> {
  try {
    return await install();
  } catch (error) {
    if (error instanceof Refusal) return error.reply as Partial<Reply> & SdkModsReply;
    // Nobody else tries it again.
    const message = error instanceof GameBusy ? CLOSE_THE_SESSION : messageOf(error);
    return { ok: false, message } as Partial<Reply> & SdkModsReply;
  }
}

const CLOSE_THE_SESSION = "Close Borderlands 4 and its Proton session normally, then install again.";
