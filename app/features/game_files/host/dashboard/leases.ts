/**
 * Which desktops need what is set aside. Each takes a name for as long as it lives, however it ends, and leaves a folder
 * that tells the others which name to ask for.
 */

import { lstat, mkdir, rmdir } from "node:fs/promises";
import type { Server } from "node:net";
import { join } from "node:path";
import { isNameTaken, takeName } from "../../../../desktop/system/local_endpoint.ts";
import { namesIn } from "../../../../host/files/entries.ts";
import { codeOf } from "../../../../shared/errors.ts";

interface Lease {
  journal: string;
  lockName: string;
  clientId: string;
}

const LEASE = /^desktop-([0-9a-f]{32})\.lease$/;

/** Of this process. */
const taken = new Map<string, Server>();

export async function renewLease({ journal, lockName, clientId }: Lease): Promise<void> {
  const name = `${lockName}-${clientId}`;
  const server = taken.has(name) ? undefined : await takeName(name);
  if (server) taken.set(name, server);

  await mkdir(journal, { recursive: true });
  const lease = join(journal, `desktop-${clientId}.lease`);
  await mkdir(lease).catch(async (error) => {
    if (codeOf(error) !== "EEXIST") throw error;
    if (!(await lstat(lease)).isDirectory()) throw new Error(`Unexpected desktop lease at ${lease}.`);
  });
}

/** Gives our own lease back, and clears those of the dead. Says whether another desktop still has one. */
export async function endLease({ journal, lockName, clientId }: Lease): Promise<boolean> {
  const name = `${lockName}-${clientId}`;
  const server = taken.get(name);
  taken.delete(name);
  if (server) await new Promise((resolve) => server.close(resolve));

  let othersRemain = false;
  for (const entry of await namesIn(journal)) {
    const [, id] = LEASE.exec(entry) ?? [];
    if (!id) continue;
    if (await isNameTaken(`${lockName}-${id}`)) othersRemain = true;
    else await rmdir(join(journal, entry));
  }
  return othersRemain;
}
