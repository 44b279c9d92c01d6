import assert from "node:assert/strict";
import { spawnSync } from "node:child_process";
import { test } from "node:test";

function run(mode: string | undefined, script: string) {
  const program = `import { hearProcessErrors } from "./app/host/launch/process_errors.ts";
    hearProcessErrors(${JSON.stringify(mode)}, (kind) => console.log("reported", kind));
    ${script}`;
  const args = ["--import", "tsx", "--input-type=module", "--eval", program];
  const { status, stdout } = spawnSync(process.execPath, args, { encoding: "utf8" });
  return [status, stdout];
}

test("an error in the background ends nothing but a smoke run; a run that ends with it has failed", () => {
  const later = `Promise.reject(new Error("x")); setTimeout(() => { console.log("goes on"); process.exit(0); }, 50);`;
  assert.deepEqual(run(undefined, later), [0, "reported unhandledRejection\ngoes on\n"]);
  assert.deepEqual(run("reporting", later), [0, "goes on\n"]);
  assert.deepEqual(run("smoke", later), [1, ""]);
  assert.deepEqual(run(undefined, `throw new Error("x");`), [1, "reported uncaughtException\n"]);
});
