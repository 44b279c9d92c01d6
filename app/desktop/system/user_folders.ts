import { posix, win32 } from "node:path";
import { type Machine, thisMachine } from "./machine.ts";

/** Where an application of this name keeps everything that belongs to the user. */
export function profileFolder(
  name: string,
  { platform, env, home }: Omit<Machine, "isProgram"> = thisMachine(),
): string {
  switch (platform) {
    case "win32":
      return win32.join(env.APPDATA || win32.join(home, "AppData", "Roaming"), name);
    case "darwin":
      return posix.join(home, "Library", "Application Support", name);
    default:
      return posix.join(settingsFolder({ env, home }), name);
  }
}

/** Where programs on Linux keep their settings. */
export function settingsFolder({ env, home }: Pick<Machine, "env" | "home">): string {
  const chosen = env.XDG_CONFIG_HOME ?? "";
  return posix.isAbsolute(chosen) ? chosen : posix.join(home, ".config");
}
