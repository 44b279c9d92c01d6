/**
 * The host, from its start to its end: read from top to bottom, this is the start-up order.
 */

import { bringForward } from "../../desktop/system/bring_forward.ts";
import { showErrorBox } from "../../desktop/system/error_box.ts";
import { hasDisplay } from "../../desktop/system/has_display.ts";
import { bridgeHandlers } from "../../host/bridge/bridge_operations.ts";
import { createHostCore, type HostCore } from "../../host/core.ts";
import { clearUnfinishedWrites, noteWritesOf } from "../../host/files/unfinished_writes.ts";
import { settingsWritten } from "../../host/files/write_queue.ts";
import type { HostFeature } from "../../host/host_feature.ts";
import type { Launch } from "../../host/launch/launch.ts";
import { keepMemoryModest } from "../../host/launch/modest_memory.ts";
import { hearProcessErrors } from "../../host/launch/process_errors.ts";
import { PRODUCT_NAME } from "../../host/launch/product_identity.ts";
import { linkHandlers } from "../../host/link_operations.ts";
import { log } from "../../host/log.ts";
import { APP_ORIGIN, type OwnWindow, PAGE } from "../../host/window/begin_window.ts";
import { servePageFiles } from "../../host/window/page_files.ts";
import { windowHandlers } from "../../host/window/window_operations.ts";
import { messageOf } from "../../shared/errors.ts";
import { joinFeatures } from "./features.ts";

/** `beginning` is the window that the browser already opens, unless the command line asks for something else. */
export async function runHost(launch: Launch, beginning?: Promise<OwnWindow | undefined>): Promise<void> {
  // Started from PowerShell 7, we would hand on where its modules are. Windows' own PowerShell can't load them.
  delete process.env.PSModulePath;
  const core = createHostCore(launch);
  const { commandLine, profile, window, quit, leave } = core;
  noteWritesOf(profile);
  hearProcessErrors(commandLine, core.failures.desktopFailure);
  const features = joinFeatures(core);

  // Every operation stands before the page's first script runs.
  core.registry.registerDesktopHandlers(
    bridgeHandlers(core.bridgeCallers),
    windowHandlers(window),
    linkHandlers(core.built("licenses.txt")),
    core.userLanguage.handlers,
    ...features.flatMap(({ handlers = [] }) => handlers),
  );

  // The way out.
  quit.hold(window.end);
  for (const { hold, shutDown } of features) {
    if (hold) quit.hold(hold);
    if (shutDown) quit.shutDown(shutDown);
  }
  // A Python that hangs does not notice that we have gone.
  quit.shutDown(core.pythonTools.stop);
  quit.shutDown(settingsWritten);

  const { mode } = commandLine;
  const runMode = mode && features.find(({ modes }) => modes?.[mode])?.modes?.[mode];
  if (runMode) {
    process.exitCode = await runMode();
    return;
  }
  for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"] as const) process.on(signal, () => leave());
  try {
    const own = await beginning;
    if (own) leave((await showWindow(own, core, features)) ? 1 : 0);
    // The other launch has the window that this one was for.
    else await bringForward(PRODUCT_NAME);
  } catch (error) {
    await showErrorBox(PRODUCT_NAME, `The window could not be opened. ${messageOf(error)}`);
    leave(1);
  }
}

/** Until the window has gone for good; says how, unless the user closed it. */
async function showWindow(
  own: OwnWindow,
  { window, built, profile, leave }: HostCore,
  features: readonly HostFeature[],
): Promise<string> {
  const { begun } = own;
  own.onOtherLaunch = async () => {
    if (window.isUnwanted() && !(await hasDisplay())) {
      leave();
      throw new Error("The other launch opens a window of its own once this process has ended.");
    }
    for (const { launchedAgain } of features) attempt(launchedAgain);
    return window.show();
  };
  const page = { [APP_ORIGIN]: servePageFiles(built("page"), PAGE) };
  const origins = Object.assign(page, ...features.map(({ origins }) => origins));
  const openAnew = async () => window.open(await own.begin(), origins);
  const opened = begun ? window.open(begun, origins) : window.wanted().then(openAnew);
  for (const { start } of features) attempt(start);
  if (!begun) for (const { opened } of features) attempt(opened);

  const opening = await opened;
  if (opening) {
    const { browserStarted, hadPage, loaded } = opening;
    const parts = [
      `${browserStarted.toFixed(0)} until the browser started`,
      `${(hadPage - browserStarted).toFixed(0)} until it had a page`,
      `${(loaded - hadPage).toFixed(0)} for the page`,
    ];
    log(`Page ready after ${loaded.toFixed(0)} ms: ${parts.join(", ")}.`);
    keepMemoryModest();
    if (begun) for (const { opened } of features) attempt(opened);
    void clearUnfinishedWrites(profile);
  }
  let trouble = await window.closed();
  while (trouble && features.some(({ isNeeded }) => isNeeded?.())) {
    await window.wanted();
    await openAnew();
    trouble = await window.closed();
  }
  return trouble;
}

/** No feature keeps the window, or another feature, from starting. */
function attempt(step: (() => unknown) | undefined): void {
  try {
    step?.();
  } catch (error) {
    log(`A part of the application could not start: ${messageOf(error)}`);
  }
}
