import files from "node:fs/promises";
import { syncBuiltinESMExports } from "node:module";
import net from "node:net";

type Operation = (...args: unknown[]) => Promise<unknown>;

const table = files as unknown as Record<string, unknown>;

// Nobody cuts the power here, and to be ready for that takes most of the time.
const { writeFile } = files;
table.writeFile = (path: string, contents: string, options: object) =>
  writeFile(path, contents, { ...options, flush: false });

const real = { ...table };

const { createServer } = net;

const forEver = () => new Promise<never>(() => {});

/** They leave the disk as it is: to end before one is to end before the next change. */
const READING = ["access", "lstat", "readFile", "readdir", "readlink", "realpath", "stat"];

/**
 * Runs what a host does, and ends it after so many changes to the disk: nothing that it waits for ever comes, nothing that
 * it would have tidied up is tidied up, and nobody listens any more where it did. To write a file is two changes, all else
 * one. Says whether it has ended before it was done.
 */
export async function endHostAfter(steps: number, run: () => Promise<unknown>): Promise<boolean> {
  let left = steps;
  let end = () => {};
  const ended = new Promise<true>((resolve) => {
    end = () => resolve(true);
  });

  const dying =
    (name: string, operation: Operation): Operation =>
    async (...args) => {
      left--;
      if (left >= 0 && name === "writeFile") {
        left--;
        if (left < 0) {
          const [path, contents, ...others] = args;
          const bytes = Buffer.from(contents as string);
          await operation(path, bytes.subarray(0, bytes.length / 2), ...others);
        }
      }
      if (left >= 0) return operation(...args);
      end();
      return forEver();
    };

  for (const [name, operation] of Object.entries(real)) {
    if (typeof operation === "function" && !READING.includes(name))
      table[name] = dying(name, operation as Operation);
  }
  const servers: net.Server[] = [];
  net.createServer = (...args: unknown[]) => {
    const server = createServer(...(args as []));
    servers.push(server);
    return server;
  };
  syncBuiltinESMExports();
  try {
    const hasEnded = await Promise.race([ended, run().then(() => false)]);
    if (hasEnded) await Promise.all(servers.map((server) => new Promise((closed) => server.close(closed))));
    return hasEnded;
  } finally {
    Object.assign(table, real);
    net.createServer = createServer;
    syncBuiltinESMExports();
  }
}
