import type { Protocol } from "devtools-protocol";
import { type Browser, startBrowser } from "../../../../desktop/browser.ts";
import type { DevtoolsSession } from "../../../../desktop/devtools_pipe.ts";
import { type OriginHandler, servePrivateOrigins } from "../../../../desktop/private_origins.ts";
import { CARD_ADDRESS, CARD_ORIGIN, CARD_WIDTH } from "../../shared/card_document.ts";

/** A page that nobody sees, as wide as a card. Once closed, it fails whatever it is asked. */
export interface CardWindow {
  /** Loads the card document, and forgets what was drawn before. */
  load(): Promise<void>;
  resize(height: number): Promise<void>;
  /** The value of an expression in the document. What goes wrong in there fails with a `CardFault`. */
  run(expression: string): Promise<unknown>;
  /** A PNG file, in Base64, of the window's upper part. */
  picture(height: number): Promise<string>;
  close(): Promise<void>;
}

/** The card itself can't be drawn; another window would make no difference. */
export class CardFault extends Error {}

export interface CardWindowSettings {
  executable: string;
  /** The browser's own data, which it shares with no other browser. */
  dataFolder: string;
  serve: OriginHandler;
  /** Pixels of the picture for one of the card. */
  scale?: number;
}

const FIRST_HEIGHT = 1200;

/** Nothing that it holds would be missed. */
const CLOSE_MS = 1000;

/** Opens at once; the first call waits until the browser is there. */
export function openCardWindow({ executable, dataFolder, ...settings }: CardWindowSettings): CardWindow {
  const browser = startBrowser(executable, {
    dataFolder,
    windowClass: "brassfern-cards",
    firstPage: "about:blank",
    bounds: { width: CARD_WIDTH, height: FIRST_HEIGHT },
    headless: true,
    devtoolsPort: undefined,
  });
  const { scale = 1 } = settings;
  const page = preparePage(browser, settings.serve);
  const resize = async (height: number) => {
    const { send } = await page;
    await send("Emulation.setDeviceMetricsOverride", {
      width: CARD_WIDTH,
      height,
      deviceScaleFactor: scale,
      mobile: false,
    });
  };
  const sized = resize(FIRST_HEIGHT);
  // Whoever asks for something hears of a browser that did not start.
  sized.catch(() => {});

  async function run(expression: string): Promise<unknown> {
    const { send } = await page;
    const { result, exceptionDetails } = await send("Runtime.evaluate", {
      expression,
      awaitPromise: true,
      returnByValue: true,
    });
    if (exceptionDetails) throw new CardFault(reasonOf(exceptionDetails));
    return result.value;
  }

  return {
    resize,
    run,
    async load() {
      await sized;
      const { send } = await page;
      const { errorText } = await send("Page.navigate", { url: CARD_ADDRESS });
      if (errorText) throw new Error(`The card document could not be loaded: ${errorText}`);
      await run(
        'document.readyState === "complete" || new Promise((loaded) => { onload = loaded; }).then(() => {})',
      );
    },
    async picture(height) {
      const { send } = await page;
      const clip = { x: 0, y: 0, width: CARD_WIDTH, height, scale: 1 };
      return (await send("Page.captureScreenshot", { format: "png", clip })).data;
    },
    close: () => browser.close(CLOSE_MS),
  };
}

async function preparePage(browser: Browser, serve: OriginHandler): Promise<DevtoolsSession> {
  const { session } = await browser.firstPage;
  // What is asked of a page that has crashed would wait for ever.
  session.on("Inspector.targetCrashed", () => browser.close(CLOSE_MS));
  await Promise.all([
    servePrivateOrigins(browser.devtools, { [CARD_ORIGIN]: serve }, Promise.resolve()),
    session.send("Emulation.setDefaultBackgroundColorOverride", { color: { r: 0, g: 0, b: 0, a: 0 } }),
  ]);
  return session;
}

/** Behind the message stands where it came from. */
const reasonOf = ({ exception, text }: Protocol.Runtime.ExceptionDetails): string =>
  exception?.description?.replace(/^Error: |\n.*/gs, "") ?? text;
