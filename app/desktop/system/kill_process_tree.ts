import { spawn } from "node:child_process";
import { windowsProgram } from "./commands.ts";
import { type Machine, thisMachine } from "./machine.ts";

/** How to start a process so that `killProcessTree` also reaches what it starts itself. */
export const ownProcessTree = ({ platform }: Pick<Machine, "platform"> = thisMachine()) => ({
  // Elsewhere than on Windows, this makes it the head of a process group.
  detached: platform !== "win32",
  windowsHide: true,
});

/** Tells a process and all that it has started to end, and does not wait until they have. */
export function killProcessTree(
  pid: number | undefined,
  { platform, env }: Pick<Machine, "platform" | "env"> = thisMachine(),
): void {
  if (!pid) return;
  if (platform === "win32") {
    const taskkill = windowsProgram("System32\\taskkill.exe", { env });
    // Detached, it finishes even when we end meanwhile.
    const killer = spawn(taskkill, ["/PID", `${pid}`, "/T", "/F"], {
      stdio: "ignore",
      detached: true,
      windowsHide: true,
    });
    killer.on("error", () => {});
    killer.unref();
  } else if (!terminate(-pid)) {
    // It heads no group.
    terminate(pid);
  }
}

function terminate(target: number): boolean {
  try {
    process.kill(target, "SIGTERM");
    // One that was stopped ends only when it goes on.
    return process.kill(target, "SIGCONT");
  } catch {
    return false;
  }
}
