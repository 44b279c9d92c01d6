/**
 * The host, from its first line to its last: read from top to bottom, this is the start-up order.
 */

import { dirname, join } from "node:path";
import { fileURLToPath } from "node:url";
import { version as appVersion } from "../../package.json";
import { documentsFolder } from "../desktop/system/documents_folder.ts";
import { showErrorBox } from "../desktop/system/error_box.ts";
import { createSecureStrings } from "../desktop/system/secure_strings.ts";
import { profileFolder } from "../desktop/system/user_folders.ts";
import { createCodeSubmission } from "../features/code_submission/host/index.ts";
import { createCommunityLibrary } from "../features/community/host/index.ts";
import {
  catalogPlaces,
  createDataCatalogs,
  dataFileHandlers,
  manifestUrls,
  publishedManifest,
} from "../features/data_catalogs/host/index.ts";
import { dataCatalogNotifications } from "../features/data_catalogs/shared/data_catalogs.ts";
import { devSpawnerFavoritesHandlers } from "../features/dev_spawner/host/index.ts";
import { createFailureReporter, failureReportingHandlers } from "../features/failure_reporting/host/index.ts";
import { bl4GameRootCandidates } from "../features/game_files/host/index.ts";
import { inventorySnapshotHandlers } from "../features/inventory/host/index.ts";
import {
  cardPictureHandlers,
  catalogCardImages,
  catalogImageHandlers,
  createGameCards,
  pictureOrigins,
  pictureSiteHandlers,
} from "../features/item_cards/host/index.ts";
import { CARD_ORIGIN } from "../features/item_cards/shared/card_document.ts";
import { createCatalogThreads, createItemCatalog } from "../features/item_catalog/host/index.ts";
import { createCardResolver, createSerialCards } from "../features/item_resolver/host/index.ts";
import { createMissionReplay } from "../features/mission_replay/host/index.ts";
import { movementSettingsHandlers } from "../features/movement/host/index.ts";
import { pairingQrHandlers } from "../features/phone/host/index.ts";
import { raritySettingsHandlers } from "../features/rarity/host/index.ts";
import { reportHandlers } from "../features/report/host/index.ts";
import { savedDataHandlers } from "../features/saved_data/host/index.ts";
import {
  createSaveReader,
  savedItemsHandlers,
  saveImportHandlers,
} from "../features/saved_items/host/index.ts";
import { serialToolsHandlers } from "../features/serial_tools/host/index.ts";
import { createTarvEditor, editorFileHandlers } from "../features/tarv_editor/host/index.ts";
import { travelFavoritesHandlers } from "../features/travel/host/index.ts";
import { createSelfUpdate, probeUpdater } from "../features/updates/host/index.ts";
import { updateNotifications } from "../features/updates/shared/update_state.ts";
import { BRIDGE_PORTS, bridgePorts } from "../shared/bridge.ts";
import { messageOf } from "../shared/errors.ts";
import { createBridgeClient } from "./bridge/bridge_client.ts";
import { bridgeHandlers, createRequestBridge } from "./bridge/bridge_requests.ts";
import { chooseBrowser, wantsHeadless } from "./browser_choice.ts";
import { readCommandLine } from "./command_line.ts";
import { commandLineModes } from "./command_line_modes.ts";
import { createDesktopPriority } from "./desktop_priority.ts";
import { chooseKeyring } from "./keyring_choice.ts";
import { linkHandlers } from "./link_operations.ts";
import { log } from "./log.ts";
import { APP_ORIGIN, createMainWindow } from "./main_window.ts";
import { createNotifier, createOperationRegistry } from "./operation_registry.ts";
import { servePageFiles } from "./page_files.ts";
import { hearProcessErrors } from "./process_errors.ts";
import { findInstallation, PRODUCT_NAME, PROFILE_NAME } from "./product_identity.ts";
import { createPythonTools } from "./python/python_tools.ts";
import { createQuitSequence } from "./quit_sequence.ts";
import { createSdkLog, sdkLogHandlers } from "./sdk_log.ts";
import { chosenAddress, serviceAddresses } from "./service_addresses.ts";
import { windowHandlers } from "./window/window_operations.ts";
import { settingsWritten } from "./write_queue.ts";

const CRASH_SCAN_MS = 120_000;

// Who and where we are.
const built = dirname(fileURLToPath(import.meta.url));
const installation = findInstallation(process.execPath, dirname(built));
const { packaged, resources } = installation;
const appResources = join(resources, "app", "resources");
const services = serviceAddresses(installation);
const profile = profileFolder(PROFILE_NAME);
const commandLine = readCommandLine(process.argv.slice(2));
const sdkLog = createSdkLog({
  override: process.env.ZORV_UNREALSDK_LOG,
  gameFolders: bl4GameRootCandidates,
});
const failureReporter = createFailureReporter({
  profile,
  appVersion,
  savedRoot: async () => join(await documentsFolder(), "My Games", "Borderlands 4", "Saved"),
  sdkLogExcerpt: sdkLog.excerpt,
  service: services.failureReports,
});
hearProcessErrors(commandLine.mode, failureReporter.desktopFailure);

// What the operations work with.
const registry = createOperationRegistry();
const notifier = createNotifier({ ...updateNotifications, ...dataCatalogNotifications });
const quit = createQuitSequence(log);
const bridge = createBridgeClient({
  ports: packaged ? BRIDGE_PORTS : bridgePorts(process.env),
  onEndpointChange: (found) => log(found ? `Game connected at ${found.base}.` : "Game not connected."),
});
const requestBridge = createRequestBridge(bridge, failureReporter);
const desktopPriority = createDesktopPriority({ request: bridge.request });
const toolFolder = join(resources, "app", "python");
const pythonTools = createPythonTools({ ...installation, toolFolder });
const resolveCards = createCardResolver(join(built, "item_resolver.js"), appResources);
const serialCards = createSerialCards(pythonTools, resolveCards);
const catalogs = catalogPlaces(profile, appResources);
const pictureSites = {
  codeSite: services.codeSite,
  rollSite: services.rollSite,
  communityLibrary: services.communityLibrary,
};
const itemCatalog = createItemCatalog({
  places: catalogs,
  publishedManifest: publishedManifest(services.downloads),
  sites: pictureSites,
  runJob: createCatalogThreads(join(built, "item_catalog.js")),
  pythonTools,
  changed: () => catalogImages.reset(),
});
const catalogImages = catalogCardImages(itemCatalog.publishedImages, pythonTools);
const dataCatalogs = createDataCatalogs({
  places: catalogs,
  manifestUrls: manifestUrls(catalogs, services.downloads, {
    packaged,
    chosen: Boolean(chosenAddress("downloads")),
  }),
  progress: (event) => notifier.notify("onDataCatalogProgress", event),
  refreshed(result) {
    if (result.updated?.length) catalogImages.reset();
    notifier.notify("onDataCatalogRefreshed", result);
  },
  othersDone: itemCatalog.sitesHeard,
  cleared() {
    itemCatalog.forget();
    catalogImages.reset();
  },
});
const gameCards = createGameCards({
  profile,
  folders: { root: join(appResources, "native_card_ui"), built: join(built, "card") },
  requestBridge,
  pixelRatio: () => mainWindow.pixelRatio(),
});
const secureStrings = createSecureStrings(chooseKeyring(packaged));
const community = createCommunityLibrary({
  profile,
  secureStrings,
  endpoint: services.communityLibrary,
  sites: pictureSites,
  headless: wantsHeadless(packaged, process.platform, process.env),
});
const codeSubmission = createCodeSubmission(pictureSites.codeSite, { ...serialCards, ...gameCards });
const missionReplay = createMissionReplay({
  ...{ profile, requestBridge, pythonTools },
  commandFailure: failureReporter.commandFailure,
  codecScript: join(built, "save_codec.js"),
});
const tarvEditor = createTarvEditor({
  ...{ toolFolder, resources },
  pythonCandidates: pythonTools.pythonCandidates,
  pageFile: join(built, "editor", "index.html"),
});
const selfUpdate = createSelfUpdate(packaged, (state) => notifier.notify("onUpdateState", state));
const mainWindow = createMainWindow({
  profile,
  commandLine,
  registry,
  subscriptions: notifier.names,
  origins: {
    [APP_ORIGIN]: servePageFiles(join(built, "page")),
    [CARD_ORIGIN]: gameCards.serve,
    ...tarvEditor.origins,
    ...pictureOrigins(pictureSites),
  },
  pageScript: join(built, "page_api.js"),
  onPageCrash({ reason, exitCode }) {
    const text = `${reason} (exit ${exitCode})`;
    log(`renderer_process_gone: ${text}`);
    void failureReporter.desktopFailure("renderer_process_gone", text);
  },
});
notifier.listen(mainWindow.notify);

// Every operation stands before the page's first script runs.
registry.registerDesktopHandlers(
  bridgeHandlers(requestBridge),
  windowHandlers(mainWindow),
  linkHandlers(),
  sdkLogHandlers(sdkLog),
  serialToolsHandlers(pythonTools),
  serialCards.handlers,
  dataCatalogs.handlers,
  dataFileHandlers(catalogs),
  itemCatalog.handlers,
  pictureSiteHandlers(pictureSites),
  catalogImageHandlers(catalogImages),
  gameCards.handlers,
  cardPictureHandlers({ ...gameCards, lookup: catalogImages.lookup }),
  savedItemsHandlers(profile),
  saveImportHandlers(profile, createSaveReader(join(built, "read_save.js"))),
  community.handlers,
  codeSubmission.handlers,
  missionReplay.handlers,
  tarvEditor.handlers,
  editorFileHandlers(profile),
  inventorySnapshotHandlers(profile),
  travelFavoritesHandlers(profile),
  devSpawnerFavoritesHandlers(profile),
  movementSettingsHandlers(profile),
  raritySettingsHandlers(profile),
  savedDataHandlers(profile, appVersion, catalogs),
  reportHandlers(),
  failureReportingHandlers(failureReporter),
  pairingQrHandlers,
);

// The way out.
quit.hold(mainWindow.end);
quit.hold(gameCards.close);
quit.hold(community.close);
quit.shutDown(missionReplay.stop);
quit.shutDown(pythonTools.stop);
quit.shutDown(tarvEditor.stop);
quit.shutDown(settingsWritten);
const leave = (exitCode = 0): void => void quit.request().then(() => process.exit(exitCode));

if (commandLine.mode) {
  process.exitCode = await commandLineModes[commandLine.mode]({
    appVersion,
    packaged,
    probeUpdater: () => probeUpdater(selfUpdate, packaged, process.platform),
    allowFailureReports: () => failureReporter.set({ enabled: true, includeDumps: commandLine.reportDumps }),
  });
} else {
  await start();
}

async function start(): Promise<void> {
  for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"] as const) process.on(signal, () => leave());
  try {
    const choice = await chooseBrowser(profile, packaged, mainWindow.show);
    // The other launch now shows its window; that is what this one was for.
    if (!choice) return;

    // The browser takes its time to start. Nothing that runs meanwhile may keep the window from opening.
    const opened = mainWindow.open(choice);
    attempt("The updater", selfUpdate.configureAutoUpdater);
    attempt("Desktop priority", desktopPriority.start);
    quit.hold(desktopPriority.stop);

    if (await opened) {
      log(`Page ready after ${Math.round(performance.now())} ms.`);
      watchForGameCrashes();
      void refreshDataCatalogs();
    }
    leave((await mainWindow.closed) ? 1 : 0);
  } catch (error) {
    await showErrorBox(PRODUCT_NAME, `The window could not be opened. ${messageOf(error)}`);
    leave(1);
  }
}

function watchForGameCrashes(): void {
  void failureReporter.flush();
  void failureReporter.scanGameCrashes();
  const scans = setInterval(failureReporter.scanGameCrashes, CRASH_SCAN_MS).unref();
  quit.shutDown(() => clearInterval(scans));
}

async function refreshDataCatalogs(): Promise<void> {
  const { message } = await dataCatalogs.softRefreshDataCatalogs({ quiet: true });
  log(message, "[ZORV Data Catalogs]");
}

function attempt(name: string, step: () => unknown): void {
  try {
    step();
  } catch (error) {
    log(`${name} could not start: ${messageOf(error)}`);
  }
}
