import { join } from "node:path";
import type { HostCore } from "../../../host/core.ts";
import { readWhole } from "../../../host/files/held_files.ts";
import { type Publisher, readPublisher } from "../../../host/services/publisher.ts";
import { codeOf } from "../../../shared/errors.ts";

/** What goes from our resources into the game's folder. */
export interface Shipped {
  /** The mod that the game's bridge is a part of. */
  modFile: string;
  /** The spawning mod. */
  quillarn: string;
  /** The SDK manager's release. */
  oak2Zip: string;
  dashboard: string;
  publisher: Publisher;
}

export const MOD_FILE = "Plovrin.sdkmod";

export function shippedWith({
  appResources,
  resources,
}: Pick<HostCore, "appResources" | "resources">): Shipped {
  let publisher: Publisher | undefined;
  return {
    modFile: join(appResources, "sdkmod", MOD_FILE),
    quillarn: join(appResources, "sdkmods", "Quillarn"),
    oak2Zip: join(appResources, "oak2", "oak2-sdk.zip"),
    dashboard: join(appResources, "afk_shift"),
    get publisher() {
      publisher ??= readPublisher(resources);
      return publisher;
    },
  };
}

/** Virus scanners take mods and their loaders also out of the application's own folder. */
export async function readShipped(path: string): Promise<Buffer> {
  try {
    return await readWhole(path);
  } catch (error) {
    if (codeOf(error) !== "ENOENT") throw error;
    throw new Error("A bundled game component is missing. Repair the desktop package.", { cause: error });
  }
}
