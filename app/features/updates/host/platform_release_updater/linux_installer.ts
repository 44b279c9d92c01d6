import { execFile, spawn } from "node:child_process";
import { once } from "node:events";
import {
  access,
  chmod,
  constants,
  copyFile,
  mkdir,
  mkdtemp,
  readdir,
  realpath,
  rm,
  writeFile,
} from "node:fs/promises";
import { basename, dirname, join } from "node:path";
import { promisify } from "node:util";
import { entryAt } from "../../../../host/files/entries.ts";
import { cleanEnvironment } from "../../../../host/launch/clean_environment.ts";
import { messageOf } from "../../../../shared/errors.ts";
import { INSTALL_SCRIPT } from "./linux_install_script.ts";
import { expectOwnFiles, keepGameData } from "./package_files.ts";
import { type PackageInstaller, removeUnused, type StagedUpdate } from "./release_updater.ts";

const UNPACKING_MS = 120_000;
const LONGEST_LIST = 16 * 1024 * 1024;

/** A folder of the user may lie there, but none of these is one. */
const SYSTEM_FOLDERS = ["/", "/usr", "/opt"];

const STAGE = ".zorv-update-";

interface LinuxPlace {
  executable: string;
  /** The single file that the application has come in, if it has. */
  appImage: string | undefined;
  handOffs: string;
}

/** Moves the version that is there aside and the new one into its place; the player starts the same path as before. */
export function linuxInstaller({ executable, appImage, handOffs }: LinuxPlace): PackageInstaller {
  return {
    system: "Linux",
    async stage(download, release) {
      const program = await realpath(executable);
      const target = appImage ? await realpath(appImage) : dirname(program);
      const parent = dirname(target);
      if (parent === "/" || SYSTEM_FOLDERS.includes(target)) {
        throw new Error("Unsafe Linux update installation path.");
      }
      await access(parent, constants.W_OK);
      if (!appImage) await expectPortableFolder(target, executable);
      // Beside the target, so that only names change at the end.
      await removeUnused(parent, STAGE);
      const stageRoot = await mkdtemp(join(parent, STAGE));
      try {
        const stage = appImage
          ? await stageFile(download, join(stageRoot, basename(target)))
          : await stageFolder(download, stageRoot, `ZORV-Portable-${release.tag}-linux-x64`);
        const expectPlace = async () => {
          if (!appImage) await expectOwnFiles(target, await readdir(stage));
        };
        await expectPlace();
        const path = appImage ? target : join(target, "zorv");
        await rm(dirname(download), { recursive: true });
        return {
          path,
          release: { ...release, installPath: path },
          isWhole: async () => (await entryAt(stage)) !== undefined,
          async handOver() {
            await expectPlace();
            if (!appImage) await keepGameData(target, stage);
            await handOver({ handOffs, target, stage, path, program });
          },
        };
      } catch (error) {
        await rm(stageRoot, { recursive: true, force: true });
        // Otherwise tar would name each of a thousand files that found no room.
        if (!/No space left on device/i.test(messageOf(error))) throw error;
        throw new Error("The disk is full. Make room on it, then try again.");
      }
    },
  };
}

/** Whatever else the executable may have been put into is not ours to replace. */
async function expectPortableFolder(folder: string, executable: string): Promise<void> {
  await access(folder, constants.W_OK);
  await access(join(folder, "resources", "dist", "main.js"));
  await access(join(folder, "LINUX-PYTHON-PROVENANCE.json"));
  if (basename(executable) !== "Plovrin") {
    throw new Error("This is not an ZORV portable application directory.");
  }
}

async function stageFile(download: string, stage: string): Promise<string> {
  await copyFile(download, stage);
  await chmod(stage, 0o755);
  return stage;
}

async function stageFolder(download: string, stageRoot: string, root: string): Promise<string> {
  const run = promisify(execFile);
  const { stdout } = await run("tar", ["-tzf", download], { maxBuffer: LONGEST_LIST });
  const entries = stdout.split("\n").filter(Boolean);
  const isWithin = (entry: string) => {
    const parts = entry.split("/");
    return parts[0] === root && !parts.includes("..");
  };
  if (!entries.length || !entries.every(isWithin)) {
    throw new Error("Linux update archive has an unexpected layout.");
  }
  await run("tar", ["-xzf", download, "--no-same-owner", "-C", stageRoot], {
    timeout: UNPACKING_MS,
    env: { ...process.env, LC_ALL: "C" },
  });
  const stage = join(stageRoot, root);
  await access(join(stage, "zorv"), constants.X_OK);
  return stage;
}

interface HandOff {
  handOffs: string;
  target: string;
  stage: string;
  path: string;
  program: string;
}

async function handOver({
  handOffs,
  target,
  stage,
  path,
  program,
}: HandOff): ReturnType<StagedUpdate["handOver"]> {
  await mkdir(dirname(handOffs), { recursive: true });
  const script = join(await mkdtemp(handOffs), "activate-zorv-update.sh");
  await writeFile(script, INSTALL_SCRIPT, { mode: 0o700 });
  const backup = `${target}.previous-${Date.now()}`;
  const child = spawn("/bin/sh", [script, `${process.pid}`, target, stage, backup, path, program], {
    cwd: dirname(target),
    env: cleanEnvironment(),
    detached: true,
    stdio: "ignore",
  });
  await once(child, "spawn");
  child.unref();
}
