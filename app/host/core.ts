import { join } from "node:path";
import { version as appVersion } from "../../package.json";
import type { PageCrash } from "../desktop/browser.ts";
import { createSecureStrings } from "../desktop/system/secure_strings.ts";
import { BRIDGE_PORTS, bridgePorts } from "../shared/bridge.ts";
import { createBridgeCallers } from "./bridge/bridge_callers.ts";
import { createBridgeClient } from "./bridge/bridge_client.ts";
import type { BridgeListener } from "./bridge/bridge_requests.ts";
import { createRequestBridge } from "./bridge/bridge_requests.ts";
import { wantsHeadless } from "./launch/browser_choice.ts";
import { chooseKeyring } from "./launch/keyring_choice.ts";
import type { Launch } from "./launch/launch.ts";
import { createQuitSequence } from "./launch/quit_sequence.ts";
import { log } from "./log.ts";
import { createNotifier, createOperationRegistry } from "./operation_registry.ts";
import { createPythonTools } from "./python/python_tools.ts";
import { serviceAddresses } from "./services/service_addresses.ts";
import { createUserLanguage } from "./user_language/user_language.ts";
import { createMainWindow } from "./window/main_window.ts";

export type HostCore = ReturnType<typeof createHostCore>;

/** What every feature may work with. Nothing runs yet. */
export function createHostCore(launch: Launch) {
  const { builtFolder, packaged, resources, profile, commandLine } = launch;
  /** The path of what was built beside this program. */
  const built = (...names: string[]): string => join(builtFolder, ...names);
  const toolFolder = join(resources, "app", "python");

  const failures = createFailures();
  const quit = createQuitSequence(log);
  const registry = createOperationRegistry();
  const notifier = createNotifier();
  const bridge = createBridgeClient({
    ports: packaged ? BRIDGE_PORTS : bridgePorts(process.env),
    onEndpointChange: (found) => log(found ? `Game connected at ${found.base}.` : "Game not connected."),
  });
  const requestBridge = createRequestBridge(bridge, failures);
  /** Of any window, also one that nobody sees. */
  const pageCrashed = ({ reason, exitCode }: PageCrash): void => {
    const text = `${reason} (exit ${exitCode})`;
    log(`renderer_process_gone: ${text}`);
    failures.desktopFailure("renderer_process_gone", text);
  };
  const window = createMainWindow({
    profile,
    commandLine,
    registry,
    subscriptions: notifier.names,
    pageScript: built("page_api.js"),
    onPageCrash: pageCrashed,
  });
  notifier.listen(window.notify);

  return {
    appVersion,
    packaged,
    profile,
    commandLine,
    built,
    /** Holds all that ships with the application. */
    resources,
    /** The part of it that is data. */
    appResources: join(resources, "app", "resources"),
    /** The part of it that Python runs. */
    toolFolder,
    services: serviceAddresses(launch),
    /** Windows open without a screen. */
    headless: wantsHeadless(packaged, process.platform, process.env),
    failures,
    pageCrashed,
    registry,
    notifier,
    bridge,
    window,
    quit,
    /** For what the user reads outside of the page. */
    userLanguage: createUserLanguage(profile),
    /** Ends the application, in order. */
    leave: (exitCode = 0): void => void quit.request().then(() => process.exit(exitCode)),
    /** The way to the game for what the host itself asks of it. */
    requestBridge,
    /** The way for the page and the phones. */
    bridgeCallers: createBridgeCallers(requestBridge),
    pythonTools: createPythonTools({ packaged, resources, toolFolder, ownPython: built("python.js") }),
    secureStrings: createSecureStrings(chooseKeyring(packaged)),
  };
}

/** Hears of what goes wrong anywhere, and of the players whose names must not be told with it. */
interface FailureListener extends BridgeListener {
  /** The text is the error's stack, where it has one. */
  desktopFailure(kind: string, text: string): unknown;
}

/** Things may go wrong before there is anybody to hear of them. */
function createFailures() {
  let listener: FailureListener | undefined;
  return {
    hearWith(heard: FailureListener): void {
      listener = heard;
    },
    players: (names) => listener?.players(names),
    commandFailure: (failure) => listener?.commandFailure(failure),
    desktopFailure: (kind, text) => listener?.desktopFailure(kind, text),
  } satisfies FailureListener & { hearWith(heard: FailureListener): void };
}
