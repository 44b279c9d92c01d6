import { spawn } from "node:child_process";
import { statfsSync } from "node:fs";
import { join } from "node:path";
import type { Readable, Writable } from "node:stream";
import { type BrowserStart, browserArguments } from "./browser_arguments.ts";
import { connectDevtools, type DevtoolsSession } from "./devtools_pipe.ts";
import { readablePaths } from "./system/readable_paths.ts";

/** How long the browser may take to write its data away after it was told to close. */
const CLOSE_MS = 10_000;

/** How much is kept of what the browser says, and how much of that is told: the end says why it would not start. */
const KEPT_WORDS = 4000;
const LAST_WORDS = 400;

/** What it ends with in most containers, and on some kinds of Linux when it is not installed as a package. */
const NO_SANDBOX = /No usable sandbox|:FATAL:\S*(zygote_host|setuid_sandbox)/;

interface Page {
  id: string;
  session: DevtoolsSession;
}

/** The browser has ended before it showed a window. */
export class NoWindow extends Error {}

/** Another browser has its data folder. */
export class DataInUse extends NoWindow {}

/** What the browser ends with then. */
const DATA_IN_USE = 21;

export interface PageCrash {
  reason: string;
  exitCode: number;
}

export interface Browser {
  pid: number;
  devtools: DevtoolsSession;
  firstPage: Promise<Page>;
  version(): Promise<string>;
  onPageCrash(listener: (crash: PageCrash) => void): () => void;
  /** Settles when the browser's process has ended, by itself or by `close`; says how, unless all was well. */
  exited: Promise<string>;
  /** Asks the browser to end, and makes it end when it has not done so in this time. */
  close(withinMs?: number): Promise<void>;
}

/** Containers have 64 MB, unless told otherwise. A page of ours that is used a little needs more. */
const ENOUGH_SHARED_MEMORY = 512 * 1024 * 1024;

function isShortOfSharedMemory(): boolean {
  try {
    const { blocks, bsize } = statfsSync("/dev/shm");
    return blocks * bsize < ENOUGH_SHARED_MEMORY;
  } catch {
    // Only Linux has such a folder.
    return false;
  }
}

/**
 * Starts the machine's browser with one window. Its end of the pipe breaks when this process dies, whatever
 * the way, and the browser then closes by itself.
 */
export function startBrowser(executable: string, start: BrowserStart): Browser {
  const child = spawn(
    executable,
    browserArguments(start, {
      platform: process.platform,
      root: process.getuid?.() === 0,
      env: process.env,
      isShortOfSharedMemory: isShortOfSharedMemory(),
    }),
    {
      stdio: ["ignore", "ignore", "pipe", "pipe", "pipe"],
      env: {
        ...process.env,
        ...readablePaths(process),
        // It would keep them among those of the user's own browser.
        BREAKPAD_DUMP_LOCATION: join(start.dataFolder, "Crash Reports"),
        // On Linux, the window would be white until the page comes.
        GTK_THEME: process.env.GTK_THEME ?? "Adwaita:dark",
        // How Windows treats a program that it does not know yet; Edge, which it knows, would start itself anew.
        __COMPAT_LAYER: undefined,
      },
    },
  );
  const [, , , toBrowser, fromBrowser] = child.stdio as unknown as [null, null, null, Writable, Readable];
  const devtools = connectDevtools(toBrowser, fromBrowser);

  let words = "";
  child.stderr?.on("data", (part: Buffer) => {
    words = `${words}${part}`.slice(-KEPT_WORDS);
  });
  let failure: Error | undefined;
  const exited = new Promise<string>((resolve) => {
    child.once("exit", (code, signal) => resolve(code === 0 ? "" : (signal ?? `exit code ${code}`)));
    child.once("error", (error) => {
      failure = error;
      resolve(error.message);
    });
  });

  const firstPage = new Promise<Page>((resolve, reject) => {
    devtools.on("Target.attachedToTarget", ({ sessionId, targetInfo }) => {
      resolve({ id: targetInfo.targetId, session: devtools.attached(sessionId) });
    });
    exited.then(() => {
      const Reason = child.exitCode === DATA_IN_USE ? DataInUse : NoWindow;
      const why = NO_SANDBOX.test(words)
        ? 'This system does not let it start its sandbox. Install the browser as a package of your system; in a container, set ZORV_BROWSER to the path of a script with these two lines: #!/bin/sh, and exec BROWSER --no-sandbox "$@".'
        : words.slice(-LAST_WORDS);
      reject(failure ?? new Reason(`${executable} ended before it showed a window. ${why}`));
    });
  });
  const started = [
    devtools.send("Target.setAutoAttach", {
      autoAttach: true,
      waitForDebuggerOnStart: false,
      flatten: true,
      filter: [{ type: "page" }],
    }),
    // Without it the browser keeps to itself why a page crashed.
    devtools.send("Target.setDiscoverTargets", { discover: true, filter: [{ type: "page" }] }),
  ];
  // Whoever waits for the first page hears of a browser that did not start.
  for (const step of [...started, firstPage]) step.catch(() => {});

  return {
    pid: child.pid ?? 0,
    devtools,
    firstPage,
    exited,
    version: async () =>
      (await devtools.send("Browser.getVersion")).product.replace(/^Headless/, "").replace("/", " "),
    onPageCrash: (listener) =>
      devtools.on("Target.targetCrashed", ({ status, errorCode }) =>
        listener({ reason: status, exitCode: errorCode }),
      ),
    async close(withinMs = CLOSE_MS) {
      devtools.send("Browser.close").catch(() => {});
      // Killed early, it would lose what the page has just stored.
      const timer = setTimeout(() => child.kill("SIGKILL"), withinMs);
      await exited;
      clearTimeout(timer);
    },
  };
}
