/**
 * The way in. The browser takes half a second to show a window: it starts first, and the rest of the host is loaded
 * meanwhile.
 */

import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { shouldRunSetup } from "../../features/linux_setup/host/linux_setup.ts";
import { readLaunch } from "../../host/launch/launch.ts";
import { beginWindow } from "../../host/window/begin_window.ts";

const launch = readLaunch();
if (await shouldRunSetup()) {
  // Built by itself: what it shared with the application would lie in files of its own, and each start would wait.
  await import(pathToFileURL(join(launch.builtFolder, "linux_setup.js")).href);
}
const beginning = launch.commandLine.mode ? undefined : beginWindow(launch);
// Whatever kept it from starting is told once there is somebody to tell it.
await beginning?.catch(() => {});
const { runHost } = await import("./main.ts");
await runHost(launch, beginning);
