import assert from "node:assert/strict";
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { test } from "node:test";
import { notOnWindows } from "../../../test/not_on_windows.ts";
import { temporaryFolder } from "../../../test/temporary_folder.ts";
import { choosePath, dialogProgram, type FileDialog } from "./file_dialogs.ts";
import { type Machine, thisMachine } from "./machine.ts";

const programs = temporaryFolder();

const save: FileDialog = {
  ask: "save",
  title: `"; rm -rf "$HOME"`,
  folder: "/home/Zoë/My files",
  name: "a b.sav",
  types: [
    { name: "Save", extensions: ["sav", "yaml"] },
    { name: "All files", extensions: ["*"] },
  ],
};

const machine = (platform: NodeJS.Platform, ...programs: string[]): Machine => ({
  platform,
  env: { PATH: "/bin" },
  home: "/home/ann",
  isProgram: (path) => programs.includes(path),
});

test("on Linux the dialog is the first that the machine has", () => {
  const cases: [FileDialog, program: string, args: string[]][] = [
    [
      save,
      "zenity",
      [
        "--file-selection",
        "--save",
        "--confirm-overwrite",
        `--title=${save.title}`,
        "--filename=/home/Zoë/My files/a b.sav",
        "--file-filter=Save | *.sav *.SAV *.yaml *.YAML",
        "--file-filter=All files | *",
      ],
    ],
    [
      { ask: "folder", title: "Find" },
      "zenity",
      ["--file-selection", "--directory", "--title=Find", "--filename=/home/ann/"],
    ],
    [
      { ...save, ask: "open", name: "" },
      "kdialog",
      [
        "--title",
        save.title,
        "--getopenfilename",
        "/home/Zoë/My files/",
        "Save (*.sav *.yaml)\nAll files (*)",
      ],
    ],
  ];
  for (const [dialog, program, args] of cases) {
    const found = dialogProgram(dialog, machine("linux", "/bin/kdialog", `/bin/${program}`));
    assert.deepEqual([found.file, ...found.args], [`/bin/${program}`, ...args]);
  }
  assert.throws(() => dialogProgram(save, machine("linux")), /needs zenity or kdialog\. Install one/);
});

test("on Windows and macOS the texts stay out of the script", () => {
  const { args, env } = dialogProgram(save, machine("win32"));
  assert.deepEqual(env, {
    ZORV_DIALOG_TITLE: save.title,
    ZORV_DIALOG_FOLDER: save.folder,
    ZORV_DIALOG_NAME: save.name,
    ZORV_DIALOG_TYPES: "Save|*.sav;*.yaml|All files|*.*",
  });
  const script = Buffer.from(args.at(-1) ?? "", "base64").toString("utf16le");
  assert.ok(script.includes("SaveFileDialog") && !script.includes(save.title));
  for (const ask of ["save", "open", "folder"] as const) {
    const { args, env = {} } = dialogProgram({ ...save, ask }, machine("win32"));
    const script = Buffer.from(args.at(-1) ?? "", "base64").toString("utf16le");
    const read = Array.from(script.matchAll(/\$env:(\w+)/g), ([, name = ""]) => name);
    assert.deepEqual(
      read.filter((name) => !(name in env)),
      [],
    );
    // What it shows at first is what the player changes, and what comes back unless he cancels.
    assert.match(script, /\$dialog\.(\w+) = \$env:.*-eq 'OK'\) \{ Reply \$dialog\.\1 /s);
  }

  assert.deepEqual(dialogProgram(save, machine("darwin")).args.slice(2), [
    "save",
    save.title,
    save.folder,
    save.name,
  ]);
});

test("the path comes back as it is, and a dialog that fails is not one that was cancelled", {
  skip: notOnWindows.scripts,
}, async () => {
  const noDisplay = "echo '(zenity:7): Gtk-WARNING **: cannot open display: :9' >&2; exit 1";
  const cases: [NodeJS.Platform, script: string, answer: string | undefined | RegExp][] = [
    ["linux", `printf '/home/Zoë/ a  b \\n\\n'`, "/home/Zoë/ a  b \n"],
    ["linux", "echo 'Gtk-WARNING **: no theme' >&2; exit 1", undefined],
    ["linux", noDisplay, /^The file dialog could not be shown: .*cannot open display: :9$/],
    ["linux", "kill -ABRT $$", /^The file dialog could not be shown: Command failed/],
    ["win32", "printf 'C:\\\\Zoë\\\\a.sav'", "C:\\Zoë\\a.sav"],
    // PowerShell goes on after its script until its input has ended.
    ["win32", "printf 'C:\\\\a'; cat", "C:\\a"],
    ["win32", "", undefined],
    ["win32", "echo 'No such type' >&2; exit 1", /^The file dialog could not be shown: No such type$/],
  ];
  for (const [platform, script, answer] of cases) {
    const told = { ...thisMachine(), platform, env: { PATH: `${programs}:/bin:/usr/bin` } };
    // Here the whole Windows path is the name of a program on the search path.
    const program = platform === "win32" ? dialogProgram(save, told).file : "zenity";
    writeFileSync(join(programs, program), `#!/bin/sh\n${script}`, { mode: 0o755 });
    const asked = choosePath(save, told);
    if (answer instanceof RegExp) await assert.rejects(asked, { message: answer }, script);
    else assert.equal(await asked, answer, script);
  }
});
