/**
 * The set-up, from its start to its end, in place of the application. It has a window and a browser of its own: the
 * application may be running beside it.
 */

import { readFileSync } from "node:fs";
import { rm } from "node:fs/promises";
import { join } from "node:path";
import { openAppWindow } from "../../../desktop/app_window.ts";
import { startBrowser } from "../../../desktop/browser.ts";
import { showErrorBox } from "../../../desktop/system/error_box.ts";
import { findBrowser } from "../../../desktop/system/find_browser.ts";
import { noteWritesOf } from "../../../host/files/unfinished_writes.ts";
import { devtoolsPort, ownDataFolder, wantsHeadless } from "../../../host/launch/browser_choice.ts";
import { type Launch, readLaunch } from "../../../host/launch/launch.ts";
import { log } from "../../../host/log.ts";
import { createNotifier, createOperationRegistry } from "../../../host/operation_registry.ts";
import { APP_ORIGIN } from "../../../host/window/begin_window.ts";
import { keepMinimumSize } from "../../../host/window/minimum_size.ts";
import { servePageFiles } from "../../../host/window/page_files.ts";
import { messageOf } from "../../../shared/errors.ts";
import { createGameTools } from "../../game_files/host/index.ts";
import { setupNotifications } from "../shared/setup_operations.ts";
import { createService } from "./linux_setup_service.ts";
import { setupRequests } from "./setup_requests.ts";

const PAGE = "linux_setup.html";
const SIZE = { width: 740, height: 740 };
const LEAST_SIZE = { minWidth: 620, minHeight: 650 };

/** Until the user has closed it. */
async function showSetup({ packaged, profile, resources, builtFolder }: Launch): Promise<void> {
  noteWritesOf(profile);
  const dataFolder = await ownDataFolder(join(profile, "setup"));
  // Not every browser knows the system's language.
  const { locale } = Intl.DateTimeFormat().resolvedOptions();
  const address = `${APP_ORIGIN}/${PAGE}?${locale}`;
  const browser = startBrowser(findBrowser(), {
    dataFolder,
    windowClass: "brassfern",
    firstPage: address,
    bounds: SIZE,
    headless: wantsHeadless(packaged, process.platform, process.env),
    devtoolsPort: devtoolsPort(packaged, process.env),
  });

  const appResources = join(resources, "app/resources");
  const tools = createGameTools({ packaged, profile, resources, appResources });
  const notifier = createNotifier();
  const notify = notifier.speaker(setupNotifications);
  const { handlers, isInstalling, idle } = setupRequests({
    service: createService({
      tools,
      resources,
      appResources,
      toolFolder: join(resources, "app/python"),
      imagePath: process.env.APPIMAGE ?? "",
    }),
    onProgress: (progress) => notify("onProgress", progress),
    quit: () => void browser.close(),
  });
  const registry = createOperationRegistry();
  registry.registerDesktopHandlers(handlers);

  const { session } = await browser.firstPage;
  // The page asks whether it may be closed while something is being installed. Nobody is to be asked in turn.
  session.on("Page.javascriptDialogOpening", ({ type }) => {
    if (type !== "beforeunload") return;
    session.send("Page.handleJavaScriptDialog", { accept: !isInstalling() }).catch(() => {});
  });
  const window = await openAppWindow(browser, {
    address,
    origin: APP_ORIGIN,
    api: "linuxSetup",
    origins: { [APP_ORIGIN]: servePageFiles(join(builtFolder, "page"), PAGE) },
    pageScript: readFileSync(join(builtFolder, "page_api.js"), "utf8"),
    methods: registry.methods(),
    subscriptions: notifier.names,
    answer: (method, args) => registry.callFromPage(1, method, args),
    onPageError: (text) => log(text, "[ZORV Setup]"),
    onLoaded: () => log("The set-up is ready."),
  });
  notifier.listen(window.notify);
  keepMinimumSize(window.placement, LEAST_SIZE);

  await new Promise<void>((resolve) => window.placement.on("close", resolve));
  // A browser may have crashed meanwhile. What has begun is brought to its end.
  await idle();
  await browser.close();
  await rm(dataFolder, { recursive: true, force: true, maxRetries: 5 }).catch(() => {});
}

try {
  await showSetup(readLaunch());
} catch (error) {
  await showErrorBox("ZORV setup could not start", messageOf(error));
  process.exit(1);
}
process.exit(0);
