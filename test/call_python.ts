import { execFileSync } from "node:child_process";

const program = `
import importlib, json, sys
from own_tools.item_text import ItemError
from mission_save_replay import SaveError

def result_of(module, name, *args):
    try:
        return getattr(importlib.import_module(module), name)(*args)
    except (ItemError, SaveError) as error:
        return {"refused": str(error)}

print(json.dumps([result_of(*call) for call in json.load(sys.stdin)]))
`;

/**
 * The results of all calls into the tool modules, made by one interpreter. A call that refuses its input gives its
 * reason as `refused`.
 */
export function callPython<Result>(calls: [module: string, name: string, ...args: unknown[]][]): Result[] {
  const output = execFileSync("python3", ["-c", program], {
    cwd: "app/python",
    env: { ...process.env, PYTHONUTF8: "1", PYTHONDONTWRITEBYTECODE: "1" },
    input: JSON.stringify(calls),
    encoding: "utf8",
    maxBuffer: 2 ** 26,
    timeout: 20_000,
  });
  return JSON.parse(output);
}
