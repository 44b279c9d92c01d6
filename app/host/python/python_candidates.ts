import { posix, win32 } from "node:path";
import { type Machine, thisMachine } from "../../desktop/system/machine.ts";
import { codeOf, messageOf } from "../../shared/errors.ts";
import type { Installation } from "../launch/product_identity.ts";

/** The commands that may start Python, the best one first. */
export function pythonCandidates(
  { packaged, resources }: Installation,
  { platform, env, isProgram }: Machine = thisMachine(),
): string[] {
  const windows = platform === "win32";
  const shipped = windows ? "python/python.exe" : "python/bin/python3";
  const developers = windows ? ".venv/Scripts/python.exe" : ".venv/bin/python3";
  const own = (windows ? win32 : posix).join(resources, packaged ? shipped : developers);
  const candidates = [
    env.ZORV_PYTHON ?? "",
    isProgram(own) ? own : "",
    ...(windows ? ["python", "py"] : ["python3", "python"]),
  ];
  return [...new Set(candidates.filter(Boolean))];
}

/** Our own interpreter is a script for Node.js: see `own_python.ts`. */
export const isOwnPython = (interpreter: string): boolean => interpreter.endsWith(".js");

/** Also what the system says of a program that this user may not start, or may not look for in every folder. */
const NOT_STARTED: readonly string[] = ["ENOENT", "EACCES", "EPERM"];

/**
 * What `run` gives with the first interpreter that serves; fails with what became of each. Ours stands in where none is
 * installed, and not for one that fails: its owner has to hear of that.
 */
export async function withFirst<Result>(
  candidates: readonly string[],
  run: (interpreter: string) => Promise<Result>,
): Promise<Result> {
  const failures: string[] = [];
  let isMissing = true;
  for (const candidate of candidates) {
    if (isOwnPython(candidate) && !isMissing) break;
    try {
      return await run(candidate);
    } catch (error) {
      failures.push(`${candidate}: ${messageOf(error)}`);
      isMissing &&= NOT_STARTED.includes(codeOf(error));
    }
  }
  throw new Error(failures.join("\n") || "No Python helper executable is available.");
}
