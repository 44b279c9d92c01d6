import assert from "node:assert/strict";
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { test } from "node:test";
import { notOnWindows } from "../../../test/not_on_windows.ts";
import { temporaryFolder } from "../../../test/temporary_folder.ts";
import { type Machine, thisMachine } from "./machine.ts";
import { linkOpener, openFolder, openLink, pathOpener } from "./open_link.ts";

const ADDRESS = "https://example.org/?a=1&b=%22";

const folder = temporaryFolder();

test("each system opens links in its own way", () => {
  const machine = (platform: NodeJS.Platform, ...programs: string[]): Machine => ({
    platform,
    env: { PATH: "/bin", SystemRoot: "D:\\Windows" },
    home: "/",
    isProgram: (path) => programs.includes(path),
  });
  const cases: [Machine, command: string[]][] = [
    [machine("linux", "/bin/gio", "/bin/xdg-open"), ["/bin/xdg-open", ADDRESS]],
    [machine("linux", "/bin/gio"), ["/bin/gio", "open", ADDRESS]],
    [machine("darwin"), ["/usr/bin/open", ADDRESS]],
    [machine("win32"), ["D:\\Windows\\System32\\rundll32.exe", "url.dll,FileProtocolHandler", ADDRESS]],
  ];
  for (const [told, command] of cases) {
    const { file, args } = linkOpener(ADDRESS, told);
    assert.deepEqual([file, ...args], command);
  }
});

test("a link is open when the system has taken it, and a refusal says what to do", {
  skip: notOnWindows.scripts,
}, async () => {
  const told = join(folder, "told");
  const open = (script: string) => {
    writeFileSync(join(folder, "xdg-open"), `#!/bin/sh\n${script}`, { mode: 0o755 });
    const env = { PATH: `${folder}:/bin:/usr/bin`, LANG: "de", ZORV_DEVTOOLS_PORT: "1", NODE_OPTIONS: "-x" };
    return openLink(ADDRESS, { ...thisMachine(), platform: "linux", home: folder, env }, 1000);
  };

  await open(`echo "$1 $LANG $ZORV_DEVTOOLS_PORT$NODE_OPTIONS" > '${told}'`);
  assert.equal(readFileSync(told, "utf8"), `${ADDRESS} de \n`);
  // It has become the browser.
  await open("exec sleep 2");
  await assert.rejects(open("exit 4"), {
    message: `The link could not be opened: ${folder}/xdg-open ended with exit code 4. Choose a default browser in your system's settings, or open ${ADDRESS} yourself.`,
  });
});

test("a folder is open even when the Windows program for it says no", {
  skip: notOnWindows.scripts,
}, async () => {
  const told = { ...thisMachine(), home: folder, env: { PATH: `${folder}:/bin` } };
  const open = (platform: NodeJS.Platform) => {
    const machine = { ...told, platform };
    // Here the whole Windows path is the name of a program on the search path.
    const name = platform === "win32" ? pathOpener("/a b", machine).file : "xdg-open";
    writeFileSync(join(folder, name), "#!/bin/sh\nexit 1", { mode: 0o755 });
    return openFolder("/a b", machine);
  };
  await open("win32");
  await assert.rejects(open("linux"), {
    message: `The folder could not be opened: ${folder}/xdg-open ended with exit code 1. You find it at /a b.`,
  });
});
