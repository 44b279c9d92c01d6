import { spawn } from "node:child_process";
import { once } from "node:events";
import { test } from "node:test";
import { killProcessTree, ownProcessTree } from "./kill_process_tree.ts";

test("a process ends with what it has started, and alone when it was started otherwise", async () => {
  for (const [options, script] of [
    [ownProcessTree(), "sleep 60 & echo ready; wait"],
    [{}, "echo ready; exec sleep 60"],
  ] as const) {
    const child = spawn("sh", ["-c", script], { ...options, stdio: ["ignore", "pipe", "inherit"] });
    await once(child.stdout, "data");
    killProcessTree(child.pid);
    // Its output closes once the last process that holds it has gone.
    await once(child, "close");
    killProcessTree(child.pid);
  }
  killProcessTree(undefined);
});
