import type { Protocol } from "devtools-protocol";
import { type Browser, type PageCrash, startBrowser } from "../../../../desktop/browser.ts";
import type { DevtoolsSession } from "../../../../desktop/devtools_pipe.ts";
import type { Rectangle } from "../../../../desktop/geometry.ts";
import { type OriginHandler, servePrivateOrigins } from "../../../../desktop/private_origins.ts";
import { CARD_ADDRESS, CARD_ORIGIN, CARD_WIDTH } from "../../shared/card_document.ts";

/** The card document, as wide as a card, where nobody sees it. Once closed, it fails whatever it is asked. */
export interface CardWindow {
  /** The value of an expression in the document. What goes wrong in there fails with a `CardFault`. */
  run(expression: string): Promise<unknown>;
  /** A part of the window, as a file in Base64. */
  picture(part: Rectangle, format: "png" | "webp"): Promise<string>;
  /** Takes the card away. What moves on it would be drawn without a pause, beside the game. */
  clear(): Promise<unknown>;
  /** Loads the document anew. */
  reload(): Promise<void>;
  close(): Promise<void>;
}

/** The card itself can't be drawn; another window would make no difference. */
export class CardFault extends Error {}

interface CardWindowSettings {
  executable: string;
  /** The browser's own data, which it shares with no other browser. */
  dataFolder: string;
  serve: OriginHandler;
  /** Pixels of the picture for one of the card, along each side. */
  pixelRatio: number;
  onPageCrash?(crash: PageCrash): void;
}

/** Graphics cards limit how high a picture they draw at once. */
export const WINDOW_HEIGHT = 2048;

/** Nothing that it holds would be missed. */
const CLOSE_MS = 1000;

/** Opens at once; the first call waits until the document is there. */
export function openCardWindow(settings: CardWindowSettings): CardWindow {
  const browser = startBrowser(settings.executable, {
    dataFolder: settings.dataFolder,
    windowClass: "brassfern-cards",
    // It loads only when it is sent for anew, but the process that this site runs in begins at once.
    firstPage: CARD_ADDRESS,
    bounds: { width: CARD_WIDTH, height: WINDOW_HEIGHT },
    headless: true,
    isUnpaced: true,
    devtoolsPort: undefined,
  });
  if (settings.onPageCrash) browser.onPageCrash(settings.onPageCrash);
  const page = openDocument(browser, settings);
  // Whoever asks for something hears of a browser that did not start.
  page.catch(() => {});

  return {
    run: async (expression) => run(await page, expression),
    async picture(part, format) {
      const { send } = await page;
      const clip = { ...part, scale: 1 };
      // Somebody waits for it, and would not notice a smaller file.
      return (await send("Page.captureScreenshot", { format, clip, optimizeForSpeed: true })).data;
    },
    clear: async () => run(await page, 'document.getElementById("card-host").replaceChildren()'),
    reload: async () => load(await page),
    close: () => browser.close(CLOSE_MS),
  };
}

async function openDocument(
  browser: Browser,
  { serve, pixelRatio }: CardWindowSettings,
): Promise<DevtoolsSession> {
  const { session } = await browser.firstPage;
  // What is asked of a page that has crashed would wait for ever.
  session.on("Inspector.targetCrashed", () => browser.close(CLOSE_MS));
  // The pipe keeps their order, so none has to wait for another.
  await Promise.all([
    servePrivateOrigins(browser.devtools, { [CARD_ORIGIN]: serve }, Promise.resolve()),
    session.send("Emulation.setDefaultBackgroundColorOverride", { color: { r: 0, g: 0, b: 0, a: 0 } }),
    session.send("Emulation.setDeviceMetricsOverride", {
      width: CARD_WIDTH,
      height: WINDOW_HEIGHT,
      deviceScaleFactor: pixelRatio,
      mobile: false,
    }),
    load(session),
  ]);
  return session;
}

async function load(page: DevtoolsSession): Promise<void> {
  const { errorText } = await page.send("Page.navigate", { url: CARD_ADDRESS });
  if (errorText) throw new Error(`The card document could not be loaded: ${errorText}`);
  await run(page, 'document.readyState === "complete" || new Promise((done) => { onload = () => done(); })');
}

async function run({ send }: DevtoolsSession, expression: string): Promise<unknown> {
  const { result, exceptionDetails } = await send("Runtime.evaluate", {
    expression,
    awaitPromise: true,
    returnByValue: true,
  });
  if (exceptionDetails) throw new CardFault(reasonOf(exceptionDetails));
  return result.value;
}

/** Behind the message stands where it came from. */
const reasonOf = ({ exception, text }: Protocol.Runtime.ExceptionDetails): string =>
  exception?.description?.replace(/^Error: |\n.*/gs, "") ?? text;
