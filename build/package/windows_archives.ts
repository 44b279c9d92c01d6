import { execFileSync } from "node:child_process";
import { existsSync, readFileSync } from "node:fs";
import { basename, dirname, resolve } from "node:path";
import { installPackages } from "../debian_packages.ts";

/** The portable archive, whose one folder has the name of this one. */
export function packZip(folder: string, archive: string): void {
  const args = ["-m", "zipfile", "-c", resolve(archive), basename(folder)];
  execFileSync("python3", args, { cwd: dirname(folder) });
}

interface InstallerOptions {
  folder: string;
  file: string;
  version: string;
  /** How NSIS packs: "zlib" is fast, "/SOLID lzma" small. */
  packing: string;
  script?: string;
  /** Signs the program that removes what was installed, which the installer brings. */
  signer?: string | undefined;
}

export function ensureNsis(): void {
  if (existsSync("/usr/bin/makensis")) return;
  installPackages("The installer for Windows is made with NSIS, which is not installed.", "nsis");
}

export const INSTALLER_SCRIPT = "build/package/installer.nsi";

export function makeInstaller({
  folder,
  file,
  version,
  packing,
  script = INSTALLER_SCRIPT,
  signer,
}: InstallerOptions): void {
  ensureNsis();
  const given = {
    FOLDER: resolve(folder),
    FILE: resolve(file),
    VERSION: version,
    PACKING: packing,
    ...(signer && { SIGNER: signer }),
  };
  const settings = Object.entries(given).map(([name, value]) => `-D${name}=${value}`);
  execFileSync("makensis", ["-V2", ...settings, script], { stdio: ["ignore", 2, 2] });
}

/** Ours. An icon may hold a PNG picture as it is. */
export function windowsIcon(): Buffer {
  const picture = readFileSync("app/resources/branding/gv-logo.png");
  const width = picture.readUInt32BE(16);
  const height = picture.readUInt32BE(20);
  const head = Buffer.from([0, 0, 1, 0, 1, 0, width % 256, height % 256, 0, 0, 1, 0, 32, 0]);
  const place = Buffer.alloc(8);
  place.writeUInt32LE(picture.length, 0);
  place.writeUInt32LE(head.length + place.length, 4);
  return Buffer.concat([head, place, picture]);
}
