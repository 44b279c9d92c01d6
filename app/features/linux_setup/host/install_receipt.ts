/** What the set-up notes at its end. Whoever finds no receipt finds no whole installation. */

import { readFile } from "node:fs/promises";
import { isAbsolute } from "node:path";
import { noneIfMissing } from "../../../shared/errors.ts";
import { isRecord } from "../../../shared/plain_data.ts";
import type { GameSetupResult } from "../../game_files/shared/index.ts";
import { locations } from "./install_locations.ts";

export interface LinuxInstallReceipt {
  schema: 1;
  version: string;
  /** The installed copy. */
  appPath: string;
  /** Also names this run of the set-up. */
  installedAt: string;
  /** Of the installed copy. */
  sha256: string;
  game: GameSetupResult;
}

/** Undefined where the set-up has never run. */
export async function readReceipt(home: string): Promise<LinuxInstallReceipt | undefined> {
  const text = await readFile(locations(home).receipt, "utf8").catch(noneIfMissing);
  if (text === undefined) return undefined;
  const receipt: unknown = JSON.parse(text);
  const isSound =
    isRecord(receipt) &&
    receipt.schema === 1 &&
    typeof receipt.appPath === "string" &&
    isAbsolute(receipt.appPath) &&
    isRecord(receipt.game);
  if (isSound) return receipt as unknown as LinuxInstallReceipt;
  throw new Error("The ZORV Setup receipt is unreadable. Review the installation in ZORV Setup.");
}
