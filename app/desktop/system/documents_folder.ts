import { readFile } from "node:fs/promises";
import { homedir } from "node:os";
import { join, posix } from "node:path";
import { madeOnce } from "../../shared/made_once.ts";
import { askPowershell, POWERSHELL_REPLY } from "./commands.ts";
import { type Machine, thisMachine } from "./machine.ts";
import { settingsFolder } from "./user_folders.ts";

/** Windows takes a moment to answer. When it has none, as while it is busy at the start, it is asked again. */
const found = madeOnce(() => findDocumentsFolder(thisMachine()));

/** The user's Documents folder, which need not exist. */
export const documentsFolder = (): Promise<string> => found().catch(() => join(homedir(), "Documents"));

/** Fails when the system does not say. */
export async function findDocumentsFolder(machine: Machine): Promise<string> {
  const { platform, env, home } = machine;
  if (env.ZORV_DOCUMENTS) return env.ZORV_DOCUMENTS;
  if (platform === "win32") return askWindows(machine);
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
