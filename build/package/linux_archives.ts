import { execFileSync } from "node:child_process";
import { chmodSync, copyFileSync, createReadStream, createWriteStream, mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { basename, dirname, join } from "node:path";
import { pipeline } from "node:stream/promises";
import { findCommand } from "../../app/desktop/system/commands.ts";
import { thisMachine } from "../../app/desktop/system/machine.ts";
import { sha256File } from "../../app/host/files/sha256_file.ts";
import { installPackages } from "../debian_packages.ts";

/** The portable archive, whose one folder has the name of this one. `level` goes from 1, the fastest, to 9. */
export function packPortable(folder: string, archive: string, level: number): void {
  const always = ["--sort=name", "--owner=0", "--group=0", "--numeric-owner"];
  const compress = `--use-compress-program=gzip -n${level}`;
  execFileSync("tar", [...always, compress, "-cf", archive, "-C", dirname(folder), basename(folder)]);
}

/** One file that anybody can start: a small program, and the portable archive behind it. */
export async function packSingleFile(archive: string, file: string): Promise<void> {
  if (!findCommand("gcc", thisMachine())) {
    installPackages("The single file for Linux begins with a program in C.", "gcc", "libc6-dev");
  }
  const work = mkdtempSync(join(tmpdir(), "zorv-package-"));
  const program = join(work, "single_file");
  execFileSync("gcc", ["-static", "-Os", "-s", "-o", program, "build/package/single_file.c"]);
  copyFileSync(program, file);
  rmSync(work, { recursive: true });

  const behind = createWriteStream(file, { flags: "a" });
  behind.write((await sha256File(archive)).slice(0, 16));
  await pipeline(createReadStream(archive), behind);
  chmodSync(file, 0o755);
}
