import assert from "node:assert/strict";
import { test } from "node:test";
import { type CommandLine, readCommandLine } from "./command_line.ts";

const cases: [args: string[], expected: Partial<CommandLine>][] = [
  [[], { mode: undefined, sdkModsPath: "" }],
  [["--install-sdkmods-and-exit", "--smoke"], { mode: "smoke" }],
  [["--install-sdkmods-and-exit", "--set-failure-reporting=logs"], { mode: "install", sdkModsPath: "" }],
  [["--sdk-mods-path=/a=b", "--sdk-mods-path=/c"], { mode: undefined, sdkModsPath: "/a=b" }],
  [["--set-failure-reporting=dumps"], { mode: "reporting", reportDumps: true }],
  [["--set-failure-reporting=Dumps"], { mode: undefined, reportDumps: false }],
  [["--smoke=1", "--force-tour"], { mode: undefined, forceTour: true }],
];

test("the command line chooses one mode, and unknown words change nothing", () => {
  for (const [args, expected] of cases) {
    const read = readCommandLine(args);
    assert.deepEqual({ ...read, ...expected }, read, args.join(" "));
  }
});
