import { execFile } from "node:child_process";
import { promisify } from "node:util";
import { type Command, windowsProgram } from "./commands.ts";
import { type Machine, thisMachine } from "./machine.ts";

const STARTED_AT_SIGN_IN = "HKCU\\Software\\Microsoft\\Windows\\CurrentVersion\\Run";

/** A program that Windows starts when the user signs in. */
export interface LoginItem {
  name: string;
  /** Its path, and what it is given. */
  command: readonly string[];
}

/** Other systems than Windows have no such list that a program may write. */
export async function setLoginItem(
  item: LoginItem,
  isWanted: boolean,
  machine: Machine = thisMachine(),
): Promise<void> {
  if (machine.platform !== "win32") return;
  const { file, args } = loginItemCommand(item, isWanted, machine);
  // There may be nothing to delete.
  const done = promisify(execFile)(file, args, { windowsHide: true });
  await (isWanted ? done : done.catch(() => {}));
}

export function loginItemCommand(
  { name, command }: LoginItem,
  isWanted: boolean,
  machine: Pick<Machine, "env">,
): Command {
  const change = isWanted
    ? ["add", "/t", "REG_SZ", "/d", command.map((part) => `"${part}"`).join(" ")]
    : ["delete"];
  const [verb = "", ...value] = change;
  return {
    file: windowsProgram("System32\\reg.exe", machine),
    args: [verb, STARTED_AT_SIGN_IN, "/v", name, ...value, "/f"],
  };
}
