import { readFile } from "node:fs/promises";
import { posix, win32 } from "node:path";
import { madeOnce } from "../../shared/made_once.ts";
import { askPowershell, POWERSHELL_REPLY } from "./commands.ts";
import { type Machine, thisMachine } from "./machine.ts";
import { settingsFolder } from "./user_folders.ts";

/** The user's Documents folder, which need not exist. Asked once: Windows takes a moment to answer. */
export const documentsFolder: () => Promise<string> = madeOnce(() => findDocumentsFolder(thisMachine()));

export async function findDocumentsFolder(machine: Machine): Promise<string> {
  const { platform, env, home } = machine;
  if (env.ZORV_DOCUMENTS) return env.ZORV_DOCUMENTS;
  if (platform === "win32") {
    return (await askWindows(machine).catch(() => "")) || win32.join(home, "Documents");
  }
  const usual = posix.join(home, "Documents");
  if (platform === "darwin") return usual;
  const settings = await readFile(posix.join(settingsFolder(machine), "user-dirs.dirs"), "utf8").catch(
    () => "",
  );
  return documentsIn(settings, home) ?? usual;
}

/** The user may have moved the folder, to another drive or into a cloud. */
const askWindows = (machine: Machine): Promise<string> =>
  askPowershell(
    `${POWERSHELL_REPLY}
Reply ([Environment]::GetFolderPath('MyDocuments', 'DoNotVerify'))`,
    machine,
  );

/** The file is made for shells, but may hold no more than a path, in quotes, that begins with "/" or "$HOME". */
function documentsIn(settings: string, home: string): string | undefined {
  const [, atHome, path = ""] =
    /^\s*XDG_DOCUMENTS_DIR="(\$HOME(?=[/"]))?((?:[^"\\]|\\.)*)"/m.exec(settings) ?? [];
  const plain = path.replace(/\\(.)/g, "$1");
  if (atHome) return posix.join(home, plain);
  return posix.isAbsolute(plain) ? plain : undefined;
}
