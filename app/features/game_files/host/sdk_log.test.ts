import assert from "node:assert/strict";
import { appendFileSync, mkdirSync, truncateSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { test } from "node:test";
import { notOnWindows } from "../../../../test/not_on_windows.ts";
import { temporaryFolder } from "../../../../test/temporary_folder.ts";
import { createSdkLog, sdkLogHandlers } from "./sdk_log.ts";

const root = temporaryFolder();

function logFile(name: string, text: string): string {
  const path = join(root, name);
  writeFileSync(path, text);
  return path;
}

const logAt = (override: string) => createSdkLog({ override, gameFolders: async () => [] });

test("the chosen log goes first, then that of the first game folder that has one", async () => {
  const inFolder = (name: string) =>
    join(root, name, "OakGame", "Binaries", "Win64", "Plugins", "unrealsdk.log");
  const folders: string[] = [];
  const override = join(root, "chosen.log");
  const sdkLog = createSdkLog({ override, gameFolders: async () => folders.map((name) => join(root, name)) });
  const pathRead = async () => (await sdkLog.readSdkLogTail()).path;

  folders.push("a", "b", "c");
  // A folder of that name is no log.
  mkdirSync(inFolder("a"), { recursive: true });
  assert.deepEqual(await sdkLog.readSdkLogTail(), {
    ok: false,
    message: `unrealsdk.log was not found. Checked: ${[override, ...folders.map(inFolder)].join("; ")}`,
  });
  assert.equal(await sdkLog.excerpt(), "");

  for (const name of ["c", "b"]) {
    mkdirSync(dirname(inFolder(name)), { recursive: true });
    writeFileSync(inFolder(name), "");
    assert.equal(await pathRead(), inFolder(name));
  }
  writeFileSync(override, "");
  assert.equal(await pathRead(), override);
});

test("only lines about our mods and errors are kept", async () => {
  const kept = ["[plovrin] ready", "qln_spawn", "12:00 warn|slow", "Traceback (most recent call last):"];
  const path = logFile("mixed.log", `loading\r\n${kept.join("\r\nERROR without a bar\n")}\r\n`);
  assert.deepEqual(await logAt(path).readSdkLogTail(), {
    ok: true,
    path,
    lines: kept,
    text: kept.join("\n"),
  });

  const quiet = logFile("quiet.log", "loading\n");
  const text = "No recent ZORV/Quillarn log lines found.";
  assert.deepEqual(await logAt(quiet).readSdkLogTail(), { ok: true, path: quiet, lines: [], text });
  assert.equal(await logAt(quiet).excerpt(), "");
});

test("the caller gets the last lines, as many as is reasonable", async () => {
  const all = Array.from({ length: 500 }, (_, index) => `ERR|${index}`);
  const sdkLog = logAt(logFile("long.log", all.join("\n")));
  const { readSdkLogTail } = sdkLogHandlers(sdkLog);
  const cases: [options: unknown, count: number][] = [
    [undefined, 140],
    [null, 140],
    ["80", 140],
    [{ lines: "many" }, 140],
    [{ lines: 0 }, 140],
    [{ lines: { valueOf: 1, toString: 1 } }, 140],
    [{ lines: "80" }, 80],
    [{ lines: 5 }, 20],
    [{ lines: -80 }, 20],
    [{ lines: 1e9 }, 400],
  ];
  for (const [options, count] of cases) {
    const reply = await readSdkLogTail({ sender: { id: 1 } }, options as object);
    assert.deepEqual(reply.ok && reply.lines, all.slice(-count), JSON.stringify(options));
  }
  assert.equal(await sdkLog.excerpt(), all.slice(-80).join("\n"));
});

test("of a huge log only the end is read, from its first whole line on", async () => {
  const path = logFile("huge.log", "");
  // More than Node.js reads at once; the gap takes no space on the disk.
  truncateSync(path, 3 * 2 ** 30);
  appendFileSync(path, "ERR|cut\nERR|whole\n");
  const reply = await logAt(path).readSdkLogTail();
  assert.deepEqual(reply.ok && reply.lines, ["ERR|whole"]);
  assert.equal(await logAt(path).excerpt(), "ERR|whole");
});

test("a log that can't be read says so", { skip: notOnWindows.unreadable }, async () => {
  // A file to all appearances, and even root can't read its beginning.
  const path = "/proc/self/mem";
  const reply = await logAt(path).readSdkLogTail();
  assert.equal(reply.ok, false);
  assert.equal(reply.path, path);
  assert.match(reply.message, /EIO/);
  await assert.rejects(logAt(path).excerpt(), /EIO/);
});
