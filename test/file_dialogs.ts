import { readFile, writeFile } from "node:fs/promises";
import { join } from "node:path";
import type { Home } from "./application.ts";

/** Plays the user in the system's file dialogs: each gets the path that was chosen last, and notes what it was asked. */
export async function answerFileDialogs({ folder, env }: Home) {
  const asked = join(folder, "asked");
  const chosen = join(folder, "chosen");
  // On Windows, `build/windows` does the same.
  if (process.platform !== "win32") {
    const dialog = `#!/bin/sh\nprintf '%s\\n' "$@" > '${asked}'\ncat '${chosen}'\n`;
    await writeFile(join(folder, "zenity"), dialog, { mode: 0o755 });
    const { PATH = process.env.PATH } = env as NodeJS.ProcessEnv;
    Object.assign(env, { PATH: `${folder}:${PATH}` });
  }
  return {
    choose: (path: string) => writeFile(chosen, path),
    asked: () => readFile(asked, "utf8"),
  };
}
