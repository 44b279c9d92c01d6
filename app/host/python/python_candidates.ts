import { posix, win32 } from "node:path";
import { type Machine, thisMachine } from "../../desktop/system/machine.ts";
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
