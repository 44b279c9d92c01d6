import { readdirSync, readFileSync } from "node:fs";
import { readFile } from "node:fs/promises";
import type { Home } from "./application.ts";

interface Running {
  id: number;
  command: string;
  /** The home of the user that it works for. */
  home: string | undefined;
}

/** In one go: on a busy machine, to wait for each file takes longer than some of them run. */
function runningOnLinux(): Running[] {
  const read = (id: number, file: string): string => {
    try {
      return readFileSync(`/proc/${id}/${file}`, "utf8");
    } catch {
      return "";
    }
  };
  return readdirSync("/proc")
    .map(Number)
    .filter(Boolean)
    .map((id) => ({
      id,
      command: read(id, "cmdline"),
      home: /(?:^|\0)HOME=([^\0]*)/.exec(read(id, "environ"))?.[1],
    }));
}

/** Of those that `build/windows` has started. */
async function runningOnWindows(): Promise<Running[]> {
  const running = new Map<number, Running>();
  const log = (await readFile(process.env.MACHINE_LOG ?? "", "utf8")).trim().split("\n");
  for (const line of log) {
    const { event, ...started } = JSON.parse(line);
    if (event === "started") running.set(started.id, started);
    else running.delete(started.id);
  }
  return [...running.values()];
}

/** The processes that work for this user, of those that were started with this text among their arguments. */
export async function processesOf({ folder }: Home, text = ""): Promise<number[]> {
  const running = await (process.platform === "win32" ? runningOnWindows() : runningOnLinux());
  return running
    .filter(({ command, home }) => command.includes(text) && (home === folder || command.includes(folder)))
    .map(({ id }) => id);
}

/** Leaves them no time to tidy up. Some may have gone since they were listed. */
export function killAtOnce(ids: readonly number[]): void {
  for (const id of ids) {
    try {
      process.kill(id, "SIGKILL");
    } catch {}
  }
}
