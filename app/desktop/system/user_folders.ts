import { posix, win32 } from "node:path";
import { type Machine, thisMachine } from "./machine.ts";

const PROFILE = "plovrin-tools";

/** Where everything is kept that belongs to the user. */
export function profileFolder({ platform, env, home }: Omit<Machine, "isProgram"> = thisMachine()): string {
  switch (platform) {
    case "win32":
      return win32.join(env.APPDATA || win32.join(home, "AppData", "Roaming"), PROFILE);
    case "darwin":
      return posix.join(home, "Library", "Application Support", PROFILE);
    default: {
      const chosen = env.XDG_CONFIG_HOME ?? "";
      return posix.join(posix.isAbsolute(chosen) ? chosen : posix.join(home, ".config"), PROFILE);
    }
  }
}
