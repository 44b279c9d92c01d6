import { chmod, readFile, writeFile } from "node:fs/promises";
import { delimiter, join } from "node:path";
import { test } from "node:test";
import { notOnWindows } from "../../../../../test/not_on_windows.ts";
import { temporaryFolder } from "../../../../../test/temporary_folder.ts";
import { until } from "../../../../../test/until.ts";
import { createRemoteBackground } from "./remote_background.ts";

test("on Windows, the application starts at sign-in for as long as remote access is on", {
  skip: notOnWindows.scripts,
}, async (context) => {
  const folder = temporaryFolder();
  const log = join(folder, "log");
  // Elsewhere, the path of Windows' own program is a name like any other.
  const program = join(folder, "C:\\Windows\\System32\\reg.exe");
  await writeFile(program, `#!/bin/sh\necho "$1 $4 $8" >> "${log}"\n`);
  await chmod(program, 0o755);
  const { platform, env } = process;
  const { PATH } = env;
  context.after(() => {
    Object.defineProperty(process, "platform", { value: platform });
    env.PATH = PATH;
  });
  Object.defineProperty(process, "platform", { value: "win32" });
  env.PATH = [folder, PATH].join(delimiter);

  const nothing = async () => {};
  const ways = { say: (text: string) => text, show: nothing, disable: nothing, quit: nothing };
  const background = createRemoteBackground({ packaged: true, picture: "", ...ways });
  const info = { connected: false, lastError: "" };
  const isNoted = (line: RegExp) =>
    until(`Windows is told ${line}`, async () => line.test(await readFile(log, "utf8").catch(() => "")));
  background.update({ ...info, enabled: true });
  await isNoted(/^add ZORVRemoteAFK .*"--remote-afk-background"$/m);
  background.update({ ...info, enabled: false });
  await isNoted(/^delete ZORVRemoteAFK/m);
});
