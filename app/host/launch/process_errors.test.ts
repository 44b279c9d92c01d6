import assert from "node:assert/strict";
import { spawnSync } from "node:child_process";
import { test } from "node:test";

function run(option: string, script: string) {
  const program = `import { readCommandLine } from "./app/host/launch/command_line.ts";
    import { hearProcessErrors } from "./app/host/launch/process_errors.ts";
    hearProcessErrors(readCommandLine([${JSON.stringify(option)}]), (kind) => console.log("reported", kind));
    ${script}`;
  const args = ["--import", "tsx", "--input-type=module", "--eval", program];
  const { status, stdout } = spawnSync(process.execPath, args, { encoding: "utf8" });
  return [status, stdout];
}

test("an error in the background ends nothing but a smoke run; a run that ends with it has failed", () => {
  const later = `Promise.reject(new Error("x")); setTimeout(() => { console.log("goes on"); process.exit(0); }, 50);`;
  assert.deepEqual(run("", later), [0, "reported unhandledRejection\ngoes on\n"]);
  assert.deepEqual(run("--set-failure-reporting=logs", later), [0, "goes on\n"]);
  // Whoever wrote this may have wanted to report nothing any more.
  assert.deepEqual(run("--set-failure-reporting=off", later), [0, "goes on\n"]);
  assert.deepEqual(run("--smoke", later), [1, ""]);
  assert.deepEqual(run("", `throw new Error("x");`), [1, "reported uncaughtException\n"]);
});
