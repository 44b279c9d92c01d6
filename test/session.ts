import { mkdir, readdir, rm } from "node:fs/promises";
import { join } from "node:path";
import { after } from "node:test";
import type { Page } from "puppeteer-core";
import { type PracticeGame, startPracticeGame } from "../practice/game.ts";
import { type Application, type Home, newHome, startApplication } from "./application.ts";
import { connectPage } from "./connect_page.ts";
import { pastWelcome, says } from "./page_steps.ts";
import { collectTexts } from "./shown_texts.ts";

interface Session extends Application {
  home: Home;
}

let session: Session | undefined;
let game: PracticeGame | undefined;
after(() => game?.stop());

/** What a user may have in his home before he first opens the application. */
type Prepare = (home: Home) => unknown;

async function open(home: Home): Promise<Session> {
  session = { home, ...(await startApplication(home)) };
  return session;
}

/** Takes away what the user before has left, then loads the page as at a start. */
async function handOver({ home, page }: Session, prepare: Prepare): Promise<Page> {
  const { href, origin } = new URL(page.url());
  // Commands of the last story may still be on their way: he is asked whether he means it.
  page.on("dialog", (dialog) => dialog.accept());
  await page.goto("about:blank");
  const devtools = await page.createCDPSession();
  await devtools.send("Storage.clearDataForOrigin", { origin, storageTypes: "all" });
  // With the connection goes what a story has asked of the browser, such as the size of the view.
  await page.browser().disconnect();
  for (const entry of await readdir(home.profile)) {
    if (entry.startsWith("browser")) continue;
    // Cards that were asked for may still be drawn, and kept.
    await rm(join(home.profile, entry), { recursive: true, maxRetries: 10 });
  }
  await prepare(home);
  const fresh = await connectPage(home.profile);
  // Older browsers leave it where it is.
  const { identifier } = await fresh.evaluateOnNewDocument(() => sessionStorage.clear());
  await fresh.goto(href);
  await fresh.removeScriptToEvaluateOnNewDocument(identifier);
  await collectTexts(fresh);
  return fresh;
}

/**
 * The application as a new user has it, with its welcome. To start it takes long, so that the stories of a folder
 * share one, as long as it runs.
 */
export async function newUser(prepare: Prepare = () => {}): Promise<Session> {
  await game?.stop();
  if (session?.host.exitCode === null && session.host.signalCode === null) {
    session.page = await handOver(session, prepare);
    return session;
  }
  const home = await newHome();
  await mkdir(home.profile);
  await prepare(home);
  return open(home);
}

/** The same user closes the application and starts it again. */
export async function restart(): Promise<Page> {
  if (!session) throw new Error("Nobody has started it yet");
  await session.page.close();
  await session.ended;
  const { page } = await open(session.home);
  return page;
}

/** A new user who is playing: the application is open, past its welcome, and has found the game with this party. */
export async function startSession(party = ["Alice", "Bob", "Cara", "Dan"], now = Date.now) {
  const { page, home, host } = await newUser(async ({ endpointFile }) => {
    game = await startPracticeGame({ endpointFile, party, now });
  });
  await pastWelcome(page);
  await says(page, "#liveSummary", `${party.length} players`);
  const { profile, endpointFile } = home;
  return { page, game: game as PracticeGame, profile, endpointFile, host };
}
