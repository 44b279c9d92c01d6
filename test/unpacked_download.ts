import { constants } from "node:fs";
import { chmod, copyFile, cp, mkdir, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { findBrowser } from "../app/desktop/system/find_browser.ts";
import { temporaryFolder } from "./temporary_folder.ts";

const script = (path: string, command: string, first = "") =>
  writeFile(path, `#!/bin/sh\n${first}\nexec ${command} "$@"\n`, { mode: 0o755 });

/**
 * What the file that players on Linux download unpacks and starts, with this computer's Python, which waits as long as
 * there is a file "wait" in the user's home. Any user may start it.
 */
export async function unpackDownload() {
  const folder = temporaryFolder();
  await chmod(folder, 0o755);
  const resources = join(folder, "resources");
  for (const part of ["resources", "python"]) {
    await cp(join("app", part), join(resources, "app", part), { recursive: true });
  }
  await cp("dist", join(resources, "dist"), { recursive: true });
  await copyFile("publisher.json", join(resources, "publisher.json"));
  const executable = join(folder, "Plovrin");
  await copyFile(process.execPath, executable, constants.COPYFILE_FICLONE);
  const yaml = "0.0.1";
  await writeFile(join(folder, "yaml.py"), `__version__ = "${yaml}"\n`);
  await writeFile(join(folder, "LINUX-PYTHON-PROVENANCE.json"), JSON.stringify({ yaml }));
  await mkdir(join(resources, "python/bin"), { recursive: true });
  const python = `env PYTHONPATH='${folder}' /usr/bin/python3`;
  await script(
    join(resources, "python/bin/python3"),
    python,
    'while [ -e "$HOME/wait" ]; do sleep 0.05; done',
  );
  // Without an administrator's rights, its sandbox needs what a container may lack. Stories take hold of it by its port.
  const browser = join(folder, "browser");
  await script(browser, `'${findBrowser()}' --no-sandbox --remote-debugging-port=0`);
  return { executable, main: join(resources, "dist/main.js"), env: { ZORV_BROWSER: browser } };
}
