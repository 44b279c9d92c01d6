import assert from "node:assert/strict";
import { execFileSync } from "node:child_process";
import { mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { test } from "node:test";
import { notOnWindows } from "../../test/not_on_windows.ts";
import { temporaryFolder } from "../../test/temporary_folder.ts";

test("a download that is not whole is found out before anything is installed", {
  skip: notOnWindows.onlyLinux,
}, () => {
  const folder = temporaryFolder();
  // Python would go on with the bytecode of a module that changes within the same second, and stays as long.
  const env = { ...process.env, PYTHONPATH: folder, PYTHONDONTWRITEBYTECODE: "1" };
  const probe = () => {
    const args = ["app/python/linux_bootstrap.py", "--app-dir", folder, "--probe-only"];
    return JSON.parse(execFileSync("python3", args, { encoding: "utf8", env }));
  };
  assert.match(probe().error, /LINUX-PYTHON-PROVENANCE\.json/);
  for (const part of ["dist", "app/resources", "app/python"]) {
    mkdirSync(join(folder, "resources", part), { recursive: true });
  }
  writeFileSync(join(folder, "Plovrin"), "", { mode: 0o755 });
  writeFileSync(join(folder, "yaml.py"), '__version__ = "1"');
  writeFileSync(join(folder, "LINUX-PYTHON-PROVENANCE.json"), '{ "python": "3", "yaml": "2" }');
  const main = join(folder, "resources/dist/main.js");
  assert.deepEqual(probe().missing, [main, "Python's yaml 2"]);
  writeFileSync(main, "");
  writeFileSync(join(folder, "yaml.py"), '__version__ = "2"');
  assert.deepEqual(probe(), { ok: true, missing: [], error: "" });
});

test("protontricks is installed without a question that nobody would see", {
  skip: notOnWindows.onlyLinux,
}, () => {
  const folder = temporaryFolder();
  const [installed, asked] = [join(folder, "protontricks"), join(folder, "asked")];
  const script = (name: string, text: string) =>
    writeFileSync(join(folder, name), `#!/bin/sh\n${text}`, { mode: 0o755 });
  script("apt-get", "");
  script("pkexec", `echo "$@" > "${asked}"; /bin/ln -s "$1" "${installed}"`);
  const program = `import os, sys, linux_bootstrap as setup
os.environ["PATH"], setup.PROTONTRICKS = sys.argv[1:]
setup.ensure_protontricks()`;
  const env = { ...process.env, PYTHONPATH: "app/python", PYTHONDONTWRITEBYTECODE: "1" };
  execFileSync("python3", ["-c", program, folder, installed], { env });
  assert.equal(readFileSync(asked, "utf8"), `${folder}/apt-get install --yes protontricks\n`);
});
