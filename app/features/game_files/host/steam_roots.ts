import { posix } from "node:path";

/** Where Steam may keep its files on Linux: as a package of the system, and as a Flatpak. */
export function steamRoots(env: Readonly<Record<string, string | undefined>> = process.env): string[] {
  const { HOME: home, XDG_DATA_HOME: chosen = "" } = env;
  if (!home) return [];
  const data = posix.isAbsolute(chosen) ? chosen : posix.join(home, ".local/share");
  return [
    posix.join(home, ".steam/steam"),
    posix.join(home, ".steam/root"),
    posix.join(data, "Steam"),
    posix.join(home, ".var/app/com.valvesoftware.Steam/.local/share/Steam"),
  ];
}
