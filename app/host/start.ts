/**
 * The way in. The browser takes half a second to show a window: it starts first, and the rest of the host is loaded
 * meanwhile.
 */

import { readLaunch } from "./launch/launch.ts";
import { beginWindow } from "./window/begin_window.ts";

const launch = readLaunch();
const beginning = launch.commandLine.mode ? undefined : beginWindow(launch);
// Whatever kept it from starting is told once there is somebody to tell it.
await beginning?.catch(() => {});
const { runHost } = await import("./main.ts");
await runHost(launch, beginning);
