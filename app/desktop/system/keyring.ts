import { readFile, writeFile } from "node:fs/promises";
import type { AsyncEntry } from "@napi-rs/keyring";
import { createJobQueue } from "../../shared/job_queue.ts";

/** Short secrets that the system keeps for the user. Every call may ask the user for leave, and then waits. */
export interface Keyring {
  read(name: string): Promise<string | undefined>;
  write(name: string, secret: string): Promise<void>;
}

/** Where the machine has no keyring, every call fails. */
export function systemKeyring(service: string): Keyring {
  /** A call holds one of the few threads that also read our files, so only one may wait for the user. */
  const inTurn = createJobQueue(1);

  const useEntry = <Result>(name: string, action: (entry: AsyncEntry) => Promise<Result>): Promise<Result> =>
    inTurn(async () => {
      const { AsyncEntry } = await import("@napi-rs/keyring");
      // Left to itself, the package may choose the kernel's store, which forgets at a restart.
      const entry = new AsyncEntry(service, name, { linux: { store: "secret-service" } });
      process.on("exit", endAtOnce);
      return action(entry).finally(() => process.off("exit", endAtOnce));
    });

  return {
    read: (name) => useEntry(name, async (entry) => (await entry.getPassword()) ?? undefined),
    write: (name, secret) => useEntry(name, (entry) => entry.setPassword(secret)),
  };
}

/** Stands in for the system's where that must not be asked, or is missing. Whoever reads the file has all secrets. */
export function fileKeyring(path: string): Keyring {
  /** Whoever reads while it is written finds half a file. */
  const inTurn = createJobQueue(1);
  const entries = async (): Promise<Record<string, string>> =>
    JSON.parse(await readFile(path, "utf8").catch(() => "{}"));
  return {
    read: (name) => inTurn(async () => (await entries())[name]),
    write: (name, secret) =>
      inTurn(async () =>
        writeFile(path, JSON.stringify({ ...(await entries()), [name]: secret }), { mode: 0o600 }),
      ),
  };
}

/** Node.js ends only after its threads, and so after a user who may never answer. */
const endAtOnce = (): void => void process.kill(process.pid, "SIGKILL");
