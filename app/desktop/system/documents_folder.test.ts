import assert from "node:assert/strict";
import { mkdirSync, writeFileSync } from "node:fs";
import { join, posix } from "node:path";
import { test } from "node:test";
import { notOnWindows } from "../../../test/not_on_windows.ts";
import { temporaryFolder } from "../../../test/temporary_folder.ts";
import { powershell } from "./commands.ts";
import { findDocumentsFolder } from "./documents_folder.ts";
import type { Machine } from "./machine.ts";

const home = temporaryFolder();

const machine = (platform: NodeJS.Platform): Machine => ({
  platform,
  env: { PATH: `${home}:/bin` },
  home,
  isProgram: () => false,
});

test("on Linux the user's settings name the folder", async () => {
  assert.equal(await findDocumentsFolder(machine("linux")), posix.join(home, "Documents"));
  mkdirSync(join(home, ".config"));
  const cases: [settings: string, folder: string][] = [
    ['# XDG_DOCUMENTS_DIR="/old"\nXDG_DOCUMENTS_DIR="$HOME/Dokumente"\n', posix.join(home, "Dokumente")],
    ['XDG_DOCUMENTS_DIR="/data/Zoë \\"Z\\" \\$1"', '/data/Zoë "Z" $1'],
    ['XDG_DOCUMENTS_DIR="$HOME"', home],
    ['XDG_DOCUMENTS_DIR="$HOMER/x"', posix.join(home, "Documents")],
    ['XDG_MUSIC_DIR="$HOME/Musik"', posix.join(home, "Documents")],
  ];
  for (const [settings, folder] of cases) {
    writeFileSync(join(home, ".config", "user-dirs.dirs"), settings);
    assert.equal(await findDocumentsFolder(machine("linux")), folder);
  }
});

test("on Windows the system knows the folder", { skip: notOnWindows.scripts }, async () => {
  await assert.rejects(findDocumentsFolder(machine("win32")));
  // Here the whole Windows path is the name of a program on the search path.
  const { file } = powershell("", machine("win32"));
  writeFileSync(join(home, file), "#!/bin/sh\nprintf 'D:\\\\Документы'", { mode: 0o755 });
  assert.equal(await findDocumentsFolder(machine("win32")), "D:\\Документы");
});
