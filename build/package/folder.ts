/** The package as a folder, from which all its forms are made. */

import { execFileSync } from "node:child_process";
import { existsSync } from "node:fs";
import { appendFile, copyFile, cp, mkdir, readdir, readFile, rm, writeFile } from "node:fs/promises";
import { join, relative, resolve } from "node:path";
import { listPackageFiles } from "../../app/features/updates/host/platform_release_updater/package_files.ts";
import { name, version } from "../../package.json";
import { installPackages } from "../debian_packages.ts";
import { LICENSES } from "../licenses.ts";
import { KEYRING, type PackagePlatform, unpack } from "../npm_packages.ts";
import { makeExecutable, PLAYERS_NODE } from "./executable.ts";
import { packageLicenses } from "./package_licenses.ts";
import { sign } from "./sign.ts";
import { ensureNsis, windowsIcon } from "./windows_archives.ts";

interface FolderOptions {
  platform: PackagePlatform;
  /** The version of its Node.js, where players' can't run. */
  node?: string;
  /** A folder with Python for this system, where the publisher has one. */
  python?: string | undefined;
  /** The program that signs those for Windows. */
  signer?: string | undefined;
}

/** Without these, the C library keeps most of what each thread of the host has ever used. `single_file.c` has them, too. */
const LAUNCHER = `#!/bin/sh
export MALLOC_ARENA_MAX=2 MALLOC_TRIM_THRESHOLD_=131072
exec "$(dirname "$(readlink -f "$0")")/Plovrin" "$@"
`;

/** Tests, and what only helps to find faults in the sources. */
const NOT_SHIPPED = /(^|[\\/])(tests|stories|__pycache__)([\\/]|$)|\.(map|test\.ts)$/;

const copyShipped = (from: string, to: string): Promise<void> =>
  cp(from, to, { recursive: true, filter: (path) => !NOT_SHIPPED.test(relative(from, path)) });

export async function makeFolder(folder: string, options: FolderOptions): Promise<void> {
  const { platform, node = PLAYERS_NODE, python, signer } = options;
  const isWindows = platform === "win32";
  const resources = join(folder, "resources");
  await rm(folder, { recursive: true, force: true });
  await mkdir(resources, { recursive: true });

  if (isWindows) {
    unpack(KEYRING);
    ensureNsis();
  }
  const keyring = isWindows ? KEYRING : "@napi-rs/keyring-linux-x64-gnu";
  const executable = await makeExecutable(platform, node);
  const program = join(folder, isWindows ? "Plovrin.exe" : "Plovrin");
  await copyFile(executable, program);
  if (isWindows && signer) sign(program, signer);
  await Promise.all([
    copyShipped("dist", join(resources, "dist")),
    // All of it: the publisher's tools may read files of any name, and lie where links lead.
    cp("app/resources", join(resources, "app/resources"), { recursive: true, dereference: true }),
    copyShipped("app/python", join(resources, "app/python")),
    copyKeyring(resources, keyring),
    writeFile(join(resources, "package.json"), JSON.stringify({ name, version, type: "module" })),
    ...["publisher.json", "services.json"]
      .filter((file) => existsSync(file))
      .map((file) => copyFile(file, join(resources, file))),
  ]);
  await nameVersion(join(resources, "app/resources/releases/latest.json"));

  await (isWindows ? finishForWindows(resources, python) : finishForLinux(folder, resources, python));
  await appendFile(join(resources, LICENSES), packageLicenses({ platform, node, keyring, python }));
  await listPackageFiles(folder);
}

/** Players would be told of an update for good if this named an earlier one. The mod and the data have their own versions. */
export async function nameVersion(manifest: string): Promise<void> {
  const shipped = JSON.parse(await readFile(manifest, "utf8"));
  const own = { package_version: version, app_version: version, desktop_version: version };
  await writeFile(manifest, `${JSON.stringify({ ...shipped, ...own }, null, 2)}\n`);
}

async function finishForLinux(folder: string, resources: string, python?: string): Promise<void> {
  await writeFile(join(folder, "zorv"), LAUNCHER, { mode: 0o755 });
  if (python) {
    await putIn(python, "bin/python3", resources);
    // The set-up takes a package without one of these for cut off.
    execFileSync(resolve(python, "bin/python3"), ["-c", "import ctypes, ssl, yaml"]);
  }
  const versions = python ? "{}" : copyPython(join(resources, "python"));
  await writeFile(join(folder, "LINUX-PYTHON-PROVENANCE.json"), versions);
}

async function finishForWindows(resources: string, python?: string): Promise<void> {
  await writeFile(join(resources, "app/resources/branding/brassfern.ico"), windowsIcon());
  await copyOwnPython(resources);
  if (python) await putIn(python, "python.exe", resources);
}

async function putIn(python: string, program: string, resources: string): Promise<void> {
  if (!existsSync(join(python, program))) throw new Error(`There is no ${program} in ${python}.`);
  await cp(python, join(resources, "python"), { recursive: true, verbatimSymlinks: true });
}

/** Its native part is found beside it as well as in a package of its own. */
async function copyKeyring(resources: string, native: string): Promise<void> {
  const keyring = join("node_modules", "@napi-rs", "keyring");
  const target = join(resources, keyring);
  await cp(keyring, target, { recursive: true });
  const folder = join("node_modules", native);
  const files = (await readdir(folder)).filter((file) => file.endsWith(".node"));
  await Promise.all(files.map((file) => copyFile(join(folder, file), join(target, file))));
}

/** Without what only helps those who write programs for it. */
async function copyOwnPython(resources: string): Promise<void> {
  const python = join("node_modules", "pyodide");
  const target = join(resources, python);
  await cp(python, target, { recursive: true, filter: (path) => !/\.(d\.ts|map|html)$/.test(path) });
  const program = await readFile("build/package/compile_library.py", "utf8");
  execFileSync(process.execPath, [resolve("dist/python.js"), "-c", program], { cwd: target });
}

/** Debian's own interpreter needs no libraries but those that every desktop has. */
const INTERPRETER = "/usr/bin/python3";

/** Debian's own, whose license is known. */
const YAML = "/usr/lib/python3/dist-packages/yaml";

/** Gives what it consists of. */
function copyPython(folder: string): string {
  if (![INTERPRETER, YAML].every((path) => existsSync(path))) {
    installPackages("The package brings Debian's Python with PyYAML.", "python3", "python3-yaml");
  }
  const script = "build/package/python_folder.py";
  return execFileSync(INTERPRETER, [script, folder, YAML], { encoding: "utf8" });
}
