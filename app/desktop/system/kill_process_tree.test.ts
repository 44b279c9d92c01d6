import { spawn } from "node:child_process";
import { once } from "node:events";
import { test } from "node:test";
import { killProcessTree, ownProcessTree } from "./kill_process_tree.ts";

const STAY = `console.log("ready"); setInterval(() => {}, 1000)`;
const START_ONE = `require("node:child_process").spawn(process.execPath, ["-e", ${JSON.stringify(STAY)}], { stdio: "inherit" })`;

test("a process ends with what it has started, and alone when it was started otherwise", async () => {
  for (const [options, script] of [
    [ownProcessTree(), START_ONE],
    [{}, STAY],
  ] as const) {
    const child = spawn(process.execPath, ["-e", script], {
      ...options,
      stdio: ["ignore", "pipe", "inherit"],
    });
    await once(child.stdout, "data");
    killProcessTree(child.pid);
    // Its output closes once the last process that holds it has gone.
    await once(child, "close");
    killProcessTree(child.pid);
  }
  killProcessTree(undefined);
});
