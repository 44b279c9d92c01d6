/**
 * While we run, the game is to show our dashboard. That of another tool is set aside meanwhile, and comes back when the
 * last of our desktops ends. It is moved in one step, only while the game is closed, and only when it is the one that we
 * know; nothing is ever written over.
 */

import { createReadStream, createWriteStream } from "node:fs";
import { link, lstat, mkdir, mkdtemp, rename, rmdir, writeFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import { pipeline } from "node:stream/promises";
import { namesIn } from "../../../../host/files/entries.ts";
import { onceFree, removeFile } from "../../../../host/files/held_files.ts";
import { knowsNoHardLinks } from "../../../../host/files/write_whole.ts";
import { messageOf } from "../../../../shared/errors.ts";
import { extraDashboardsText, type PakPriorityResult } from "../../shared/index.ts";
import { withGameIntegrationLock } from "../game_folder_lock.ts";
import { BACKUPS, PAKS } from "../game_root.ts";
import { COMPETING_PAK, digestsOf, filesIn, installedIn } from "./bundle.ts";
import { endLease, renewLease } from "./leases.ts";
import { createPakIdentity } from "./pak_identity.ts";

export interface PakCallOptions {
  /** The game counts as closed only when this says false. */
  gameRunning: () => unknown;
  /** 32 hexadecimal digits, for as long as this desktop runs. */
  clientId: string;
}

const locationsIn = (gameRoot: string) => ({
  paks: join(gameRoot, PAKS),
  peer: join(gameRoot, PAKS, COMPETING_PAK),
  journal: join(gameRoot, BACKUPS, "shift-session-priority"),
});

const result = (ok: boolean, status: string, message: string): PakPriorityResult => ({ ok, status, message });

const mustClose = () =>
  result(
    false,
    "restart-required",
    "The VRAX SHiFT dashboard is present. Fully close Borderlands 4 and keep ZORV open before starting the game again.",
  );

/** Runs alone in the game's folder, and never fails. */
async function settle(
  gameRoot: string,
  { clientId }: PakCallOptions,
  failure: { status: string; begins: string },
  work: (lockName: string) => Promise<PakPriorityResult>,
): Promise<PakPriorityResult> {
  const failed = (text: string) => result(false, failure.status, text);
  try {
    if (!/^[0-9a-f]{32}$/.test(clientId)) throw new Error("Invalid desktop priority client ID.");
    return await withGameIntegrationLock(gameRoot, (lockName) =>
      work(lockName).catch((error) => failed(`${failure.begins} ${messageOf(error)}`)),
    );
  } catch (error) {
    return failed(messageOf(error));
  }
}

/** Knows the one competing dashboard by its SHA-256. */
export function createPakPriority(peerSha256: () => string) {
  const { identify, extraDashboards } = createPakIdentity();
  const isPeer = async (path: string) => (await identify(path)) === peerSha256();

  return {
    /** Sets the other dashboard aside, if it is there and may be. */
    reconcile: (bundleRoot: string, gameRoot: string, options: PakCallOptions): Promise<PakPriorityResult> =>
      settle(
        gameRoot,
        options,
        { status: "unverified", begins: "SHiFT PAK priority needs attention." },
        async (lockName) => {
          const { paks, peer, journal } = locationsIn(gameRoot);
          const present = await identify(peer);
          const held = await heldFiles(journal);
          if (present === peerSha256() || held.length) await renewLease({ journal, lockName, ...options });

          const extra = await extraDashboards(paks);
          if (extra.length) return result(false, "extra-dashboard", extraDashboardsText(extra));
          if (!present && !held.length) {
            return result(true, "clear", "The known VRAX dashboard PAK is absent from the mount directory.");
          }
          if (present && present !== peerSha256()) {
            return result(
              false,
              "unknown-pak",
              `The file named ${COMPETING_PAK} has an unrecognized SHA-256. ZORV preserved it. Review the file before using SHiFT.`,
            );
          }
          if (present && !(await isClosed(options))) return mustClose();
          if (!(await isOurPakInstalled(bundleRoot, gameRoot))) {
            return result(
              false,
              "install-required",
              "Install or update the ZORV SDK integration with Borderlands 4 closed, then reopen ZORV.",
            );
          }
          for (const file of held) {
            if (!(await isPeer(file))) {
              throw new Error(`Saved VRAX PAK differs from its original. Review ${file}.`);
            }
          }
          if (present) return setAside(gameRoot, held.length > 0, options);
          return result(
            true,
            "prepared",
            "The verified VRAX dashboard is held outside the mount directory for this ZORV session.",
          );
        },
      ),

    /** Brings it back, unless another desktop needs it to be away. */
    release: (gameRoot: string, options: PakCallOptions): Promise<PakPriorityResult> =>
      settle(
        gameRoot,
        options,
        { status: "restore-pending", begins: "VRAX dashboard restoration needs attention." },
        async (lockName) => {
          const { peer, journal } = locationsIn(gameRoot);
          if (await endLease({ journal, lockName, ...options })) {
            return result(true, "other-desktop", "Another ZORV desktop is holding SHiFT PAK priority.");
          }
          const held = await heldFiles(journal);
          const [first] = held;
          if (!first) return result(true, "clear", "No VRAX PAK restoration is pending.");
          if (!(await isClosed(options))) {
            return result(
              false,
              "restore-pending",
              "VRAX dashboard restoration is pending until Borderlands 4 is closed.",
            );
          }
          for (const file of held) {
            if (!(await isPeer(file))) throw new Error(`Saved VRAX PAK changed. Preserved ${file}.`);
          }
          const present = await identify(peer);
          if (present && present !== peerSha256()) {
            throw new Error(`The current ${peer} differs. Original saved in ${journal}.`);
          }
          if (!present && !(await publishCopy(first, peer, journal, options))) {
            return result(
              false,
              "restore-pending",
              "Borderlands 4 started before VRAX dashboard restoration.",
            );
          }
          if (!(await isPeer(peer))) {
            throw new Error(`VRAX restoration failed verification. Original saved in ${journal}.`);
          }
          for (const file of held) {
            if (!(await isPeer(file))) {
              throw new Error(`Saved PAK changed during restoration. Preserved ${file}.`);
            }
            await removeFile(file);
            await rmdir(dirname(file));
          }
          return result(true, "restored", "Restored the original verified VRAX dashboard PAK.");
        },
      ),
  };

  async function isOurPakInstalled(bundleRoot: string, gameRoot: string): Promise<boolean> {
    const { pak } = await digestsOf(bundleRoot);
    const copies = [filesIn(bundleRoot).pak, installedIn(gameRoot).pak];
    return (await Promise.all(copies.map(identify))).every((digest) => digest === pak);
  }

  /** Linux gives no second name to a file of another account, so it is a copy that gets the free name. */
  async function publishCopy(
    held: string,
    name: string,
    journal: string,
    options: PakCallOptions,
  ): Promise<boolean> {
    const folder = await mkdtemp(join(journal, "restore-"));
    const copy = join(folder, "dashboard.tmp");
    try {
      // A power cut would otherwise leave neither: what is held goes once the copy has its name.
      await onceFree(held, () => pipeline(createReadStream(held), createWriteStream(copy, { flush: true })));
      if ((await identify(copy)) !== (await identify(held))) {
        throw new Error("Staged VRAX PAK failed verification. Original preserved.");
      }
      if (!(await isClosed(options))) return false;
      await nameBeside(copy, name, journal);
      return true;
    } finally {
      await removeFile(copy);
      await rmdir(folder);
    }
  }

  async function setAside(
    gameRoot: string,
    isHeldAlready: boolean,
    options: PakCallOptions,
  ): Promise<PakPriorityResult> {
    const { paks, peer, journal } = locationsIn(gameRoot);
    await mkdir(journal, { recursive: true });
    const slot = await mkdtemp(join(journal, "hold-"));
    const moved = join(slot, COMPETING_PAK);
    try {
      await trySecondName(slot, paks);
      if (!(await isPeer(peer))) throw new Error("VRAX PAK changed before it could be set aside.");
      if (!(await isClosed(options))) return mustClose();
      await rename(peer, moved);
      if (!(await isPeer(moved))) {
        if (await publishCopy(moved, peer, journal, options)) await removeFile(moved);
        throw new Error(`VRAX PAK changed concurrently. Inspect ${peer} and ${slot}.`);
      }
      // The other tool has put it there again.
      if (isHeldAlready) await removeFile(moved);
    } finally {
      // It stays when there is something in it.
      await rmdir(slot).catch(() => {});
    }
    return result(
      true,
      "prepared",
      "Verified ZORV SHiFT PAK is ready for the next game launch. The VRAX dashboard is saved outside the mount directory.",
    );
  }
}

const isClosed = async ({ gameRunning }: PakCallOptions): Promise<boolean> => (await gameRunning()) === false;

/** Gives a file a second name, which must be free. */
async function nameBeside(path: string, name: string, preservedIn: string): Promise<void> {
  await link(path, name).catch((error) => {
    if (!knowsNoHardLinks(error)) throw error;
    throw new Error(
      `Exclusive publication is unavailable on this filesystem. Original preserved in ${preservedIn}.`,
    );
  });
}

/** What is set aside comes back by a second name. On a disk that has none, it could go, but never return. */
async function trySecondName(slot: string, preservedIn: string): Promise<void> {
  const [trial, second] = [join(slot, "trial"), join(slot, "second-name")];
  try {
    await writeFile(trial, "");
    await nameBeside(trial, second, preservedIn);
  } finally {
    for (const name of [trial, second]) await removeFile(name);
  }
}

async function heldFiles(journal: string): Promise<string[]> {
  const slots = (await namesIn(journal)).filter((name) => /^hold-[a-z0-9]{6}$/i.test(name));
  const files = slots.map(async (slot) => {
    const file = join(journal, slot, COMPETING_PAK);
    const found = await lstat(file).catch(() => undefined);
    return found?.isFile() ? [file] : [];
  });
  return (await Promise.all(files)).flat();
}
