/** Runs the program of its first argument as if that had been started itself, and ends once nobody waits for it. */

import { once } from "node:events";
import { runMain } from "node:module";
import { Socket } from "node:net";
import { isMainThread, Worker } from "node:worker_threads";

if (isMainThread) {
  // While the program works, or hangs, its own thread hears of nothing.
  new Worker(new URL(import.meta.url)).unref();
  process.argv.splice(1, 1);
  runMain();
} else {
  const starter = new Socket({ fd: 3 });
  await once(starter.resume(), "close").finally(() => process.kill(process.pid, "SIGKILL"));
}
