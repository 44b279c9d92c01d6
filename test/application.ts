import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { createServer } from "node:net";
import { join } from "node:path";
import { after, afterEach } from "node:test";
import { setTimeout as delay } from "node:timers/promises";
import type { Page } from "puppeteer-core";
import { BRIDGE_HOST } from "../app/shared/bridge.ts";
import { sdkLogBeside, standingAnswers } from "../practice/game.ts";
import { connectPage } from "./connect_page.ts";
import { checkTranslations, collectTexts } from "./shown_texts.ts";
import { temporaryFolder } from "./temporary_folder.ts";

const MAIN = "dist/main.js";

/** Test files run side by side, also those of another checkout. Whoever listens on the first of five has the others. */
async function claimPorts(): Promise<number[]> {
  for (let first = 20_000 + 5 * (process.pid % 2000); first < 32_000; first += 5) {
    const claim = createServer().unref().listen(first, BRIDGE_HOST);
    const isOurs = await once(claim, "listening").then(
      () => true,
      () => false,
    );
    if (isOurs) return [1, 2, 3, 4].map((number) => first + number);
  }
  throw new Error("No ports are left for this story's game");
}
process.env.ZORV_BRIDGE_PORTS = (await claimPorts()).join();
// Phones ask for the port that the system has chosen.
process.env.ZORV_GATEWAY_PORTS = "0";
// The page writes numbers as the machine's language does, and stories read them.
process.env.LANGUAGE = "en";

const running = new Map<ChildProcess, Promise<Ended>>();

/** A story that fails half-way leaves its application open, which must not reach into the next one. */
async function endRunning(): Promise<void> {
  for (const [host, ended] of running) {
    host.kill("SIGTERM");
    await ended;
  }
}

after(endRunning);
const giveUp = () => endRunning().finally(() => process.exit(1));
// So does one that takes too long, and is ended for it.
process.once("SIGTERM", giveUp);
// So does one whose runner was killed: nobody reads any more what it reports.
process.stdout.on("error", giveUp);
// One that fails takes nothing back, and what the game still refuses would make the next one fail as well.
afterEach(() => standingAnswers.clear());
afterEach(checkTranslations);

/** The folders of a user who has all that is his in this one. */
export function homeIn(folder: string) {
  const endpointFile = join(folder, "ZORV", "bridge-endpoint.json");
  return {
    folder,
    profile: join(folder, "plovrin-tools"),
    endpointFile,
    env: {
      XDG_CONFIG_HOME: folder,
      APPDATA: folder,
      LOCALAPPDATA: folder,
      HOME: folder,
      ZORV_UNREALSDK_LOG: sdkLogBeside(endpointFile),
      // Games that run on this computer are none of this user's.
      ZORV_PROCESSES: temporaryFolder(),
    },
  };
}

export type Home = ReturnType<typeof homeIn>;

/** The user's folders, made anew, so that a story touches nobody's files; they go when the file's tests have run. */
export const newHome = async (): Promise<Home> => homeIn(temporaryFolder());

interface Ended {
  code: number | null;
  output: string;
  errors: string;
}

interface Launch {
  executable?: string;
  /** The script that it runs; none for a package. */
  main?: string;
  args?: string[];
  env?: Record<string, string>;
  /** By his number, if not the one who runs the tests. */
  user?: number | undefined;
}

const LAST_WORDS_MS = 5000;

/** Until it has ended and its last words are there. Whatever else has its output open is not waited for. */
async function allOfIt(child: ChildProcess): Promise<number | null> {
  const closed = once(child, "close");
  const [code] = await once(child, "exit");
  await Promise.race([closed, delay(LAST_WORDS_MS, undefined, { ref: false })]);
  for (const stream of [child.stdout, child.stderr]) stream?.destroy();
  return code;
}

/** Starts the host, by itself without a display. */
export function launch(home: Home, options: Launch = {}) {
  const { executable = process.execPath, main = MAIN, args = [], env = {}, user } = options;
  const child = spawn(executable, main ? [main, ...args] : args, {
    ...(user !== undefined && { uid: user, gid: user }),
    env: { ...process.env, ...home.env, DISPLAY: "", WAYLAND_DISPLAY: "", ...env },
  });
  let output = "";
  let errors = "";
  child.stdout.on("data", (part) => {
    output += part;
  });
  child.stderr.on("data", (part) => {
    errors += part;
  });
  const ended = allOfIt(child).then((code): Ended => {
    running.delete(child);
    return { code, output, errors };
  });
  running.set(child, ended);
  return {
    child,
    ended,
    errors: () => errors,
    /** Until the host has written this to standard error. */
    async said(text: string): Promise<void> {
      while (!errors.includes(text)) {
        if (!running.has(child)) throw new Error(`The host ended: ${errors}`);
        await Promise.race([once(child.stderr, "data"), ended]);
      }
    },
  };
}

export interface Application {
  page: Page;
  host: ChildProcess;
  ended: Promise<Ended>;
  /** What the host has written to standard error so far. */
  errors(): string;
  /** Closes the window, as its button does. */
  close(): Promise<Ended>;
}

/** Starts the application and takes hold of its page. */
export async function startApplication(home: Home, ...args: string[]): Promise<Application> {
  await endRunning();
  const { child, ended, errors, said } = launch(home, { args, env: { ZORV_DEVTOOLS_PORT: "0" } });
  await said("Page ready");

  const page = await connectPage(home.profile);
  await collectTexts(page);
  return {
    page,
    host: child,
    ended,
    errors,
    async close() {
      await page.close();
      return ended;
    },
  };
}
