import { constants } from "node:fs";
import { copyFile, cp, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { findBrowser } from "../app/desktop/system/find_browser.ts";

const isWindows = process.platform === "win32";

/**
 * A package as its publisher makes it, but for the programs in it, which are those of this folder. With `env`, stories
 * can take hold of its page: by itself, a package opens no port to it.
 */
export async function installPackage(folder: string, services: Record<string, string> = {}) {
  const place = join(folder, "Brassfern & Söhne");
  const executable = join(place, isWindows ? "brassfern.exe" : "brassfern");
  const resources = join(place, "resources");
  for (const part of ["resources", "python"]) {
    await cp(join("app", part), join(resources, "app", part), { recursive: true });
  }
  await copyFile(process.execPath, executable, constants.COPYFILE_FICLONE);
  await writeFile(join(resources, "services.json"), JSON.stringify(services));
  await copyFile("publisher.json", join(resources, "publisher.json"));
  return { executable, env: isWindows ? {} : { ZORV_BROWSER: await browserWithPort(place) } };
}

/** A package opens no port to its page. On Windows, the browser of `build/windows` does so anyway. */
export async function browserWithPort(folder: string): Promise<string> {
  const script = join(folder, "browser-with-port");
  const start = `exec ${JSON.stringify(findBrowser())} --remote-debugging-port=0 "$@"`;
  await writeFile(script, `#!/bin/sh\n${start}\n`, { mode: 0o755 });
  return script;
}
