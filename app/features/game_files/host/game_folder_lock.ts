import { createHash } from "node:crypto";
import { realpath } from "node:fs/promises";
import { setTimeout as delay } from "node:timers/promises";
import { takeName } from "../../../desktop/system/local_endpoint.ts";

const ATTEMPTS = 50;
const PAUSE_MS = 100;

/** By which all applications on this computer know a game's folder, whatever path leads to it. */
async function lockNameOf(gameRoot: string): Promise<string> {
  const path = await realpath(gameRoot);
  const folder = process.platform === "win32" ? path.toLowerCase() : path;
  return `zorv-shift-pak-${createHash("sha256").update(folder).digest("hex").slice(0, 40)}`;
}

/** Whoever writes into a game's folder does so in here: one at a time, be it in this process or in another one. */
export async function withGameIntegrationLock<Result>(
  gameRoot: string,
  operation: (lockName: string) => Promise<Result>,
): Promise<Result> {
  const name = await lockNameOf(gameRoot);
  for (let attempt = 1; attempt <= ATTEMPTS; attempt++) {
    const lock = await takeName(name);
    if (lock) {
      try {
        return await operation(name);
      } finally {
        await new Promise((resolve) => lock.close(resolve));
      }
    }
    await delay(PAUSE_MS);
  }
  throw new Error("Another desktop is updating the SHiFT dashboard. Retry after it finishes.");
}
