import { copyFile, cp, mkdir, readFile, writeFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import { packageNames } from "../../app/features/updates/host/platform_release_updater/release_feed.ts";
import { changeVersion, FAILING, NEXT } from "../../test/other_version.ts";
import { makeFolder } from "../package/folder.ts";
import { INSTALLER_SCRIPT, makeInstaller } from "../package/windows_archives.ts";
import { PREFIX, WINE_NODE } from "./set_up.ts";
import { writeSmallPackage } from "./small_package.ts";

const ICON = "resources/app/resources/branding/brassfern.ico";

/** This version, ready to be started, and the installers of two later ones: packages are made on Linux alone. */
export async function makeUpdatePackages(place: string): Promise<void> {
  const own = join(place, "this");
  await makeFolder(own, { platform: "win32", node: WINE_NODE });

  const next = join(place, "next");
  await cp(own, next, { recursive: true });
  await changeVersion(next, NEXT);

  const failing = join(place, "failing");
  await mkdir(dirname(join(failing, ICON)), { recursive: true });
  await copyFile(join(own, ICON), join(failing, ICON));
  // Without a process to end, it fails.
  await copyFile(join(PREFIX, "drive_c/windows/system32/taskkill.exe"), join(failing, "Plovrin.exe"));

  for (const [folder, version] of [
    [next, NEXT],
    [failing, FAILING],
  ] as const) {
    const [file] = packageNames(`v${version}`, "win32") as [string, string];
    makeInstaller({ folder, file: join(place, file), version, packing: "zlib" });
  }
  await makeCutOffInstaller(place);
}

const CUT_OFF = `
Var steps
Function .onInit
  ReadEnvStr $steps CUT_OFF_BEFORE
FunctionEnd
!macro ByHand
  ReadEnvStr $0 BY_HAND
  \${If} $0 != ""
    SetSilent normal
  \${EndIf}
!macroend
!macro Step
  IntOp $steps $steps - 1
  \${If} $steps = 0
    System::Call 'kernel32::TerminateProcess(p -1, i 99)'
  \${EndIf}
!macroend
`;

/**
 * The same installer with next to nothing to install. It ends without a word, as in a power cut, before the change to the
 * disk that `CUT_OFF_BEFORE` counts. With `BY_HAND`, it takes itself for one that a player has opened.
 */
async function makeCutOffInstaller(place: string): Promise<void> {
  const folder = join(place, "small");
  await mkdir(dirname(join(folder, ICON)), { recursive: true });
  await copyFile(join(place, "this", ICON), join(folder, ICON));
  await writeSmallPackage(folder, "new");

  const script = join(place, "cut_off.nsi");
  const source = await readFile(INSTALLER_SCRIPT, "utf8");
  const changes = /^ +(?=(?:System::Call|Rename|RMDir|SetOutPath|File|CopyFiles) )/gm;
  await writeFile(
    script,
    source
      .replace(changes, (indent) => `${indent}!insertmacro Step\n${indent}`)
      .replace("\nSection\n", (line) => `${line}!insertmacro ByHand\n`)
      .replace('!include "FileFunc.nsh"\n', (line) => line + CUT_OFF),
  );
  makeInstaller({ folder, file: join(place, "cut_off.exe"), version: NEXT, packing: "zlib", script });
}
