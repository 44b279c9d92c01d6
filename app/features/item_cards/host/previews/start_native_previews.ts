import { join } from "node:path";
import type { PageCrash } from "../../../../desktop/browser.ts";
import type { OriginHandler } from "../../../../desktop/private_origins.ts";
import { findBrowser } from "../../../../desktop/system/find_browser.ts";
import type { RequestBridge } from "../../../../host/bridge/bridge_requests.ts";
import { resultOfPutOff } from "../../../../host/bridge/put_off_command.ts";
import { ownDataFolder } from "../../../../host/launch/browser_choice.ts";
import { isResultPath } from "../../../../shared/bridge.ts";
import { madeOnce } from "../../../../shared/made_once.ts";
import { openCardWindow } from "../capture/card_window.ts";
import { createNativeCardCapture } from "../capture/native_card_capture.ts";
import type { CardFolders } from "../native_card_protocol.ts";
import { dropOldest } from "./cache_files.ts";
import { createNativePreviewClient } from "./native_preview_client.ts";
import { createNativePreviews } from "./native_previews.ts";
import { renderRevision } from "./render_revision.ts";

export interface NativePreviewSettings {
  profile: string;
  folders: CardFolders;
  /** Answers for the document that draws cards. */
  serve: OriginHandler;
  requestBridge: RequestBridge;
  /** Pictures are as sharp as the display that shows them. */
  pixelRatio(): number;
  onPageCrash(crash: PageCrash): void;
}

/** In an evening, many more cards are drawn than are kept. */
const TIDY_EVERY_MS = 60_000;

export async function startNativePreviews(settings: NativePreviewSettings) {
  const { profile, folders, serve, requestBridge, pixelRatio, onPageCrash } = settings;
  const dataFolder = madeOnce(() => ownDataFolder(join(profile, "card-browser")));
  const drawing = createNativeCardCapture(async () => {
    return openCardWindow({
      serve,
      onPageCrash,
      executable: findBrowser(),
      dataFolder: await dataFolder(),
      pixelRatio: pixelRatio(),
    });
  });
  const cacheDirectory = join(profile, "native-card-cache");
  setInterval(() => {
    // What the game has said of its cards is small, and draws them when the game is closed: that stays.
    for (const part of ["", "snapshots", "items", "items/snapshots"]) {
      // Some may not be there yet, and others may hold a file: the next time, it is tried again.
      dropOldest(join(cacheDirectory, part)).catch(() => {});
    }
  }, TIDY_EVERY_MS).unref();
  const client = createNativePreviewClient({
    async request(request) {
      const { data } = await requestBridge(request);
      const { queued, result_url: path } = data;
      const result = queued && isResultPath(path) ? await resultOfPutOff(path, requestBridge) : undefined;
      return result ?? data;
    },
    capture: drawing.capture,
    cacheDirectory,
    renderRevision: await renderRevision(serve, folders),
  });
  return { ...drawing, ...createNativePreviews(client, drawing.capture) };
}
