import { spawnSync } from "node:child_process";
import { existsSync } from "node:fs";

const isDebian = existsSync("/usr/bin/apt-get");

/** Installs Debian's packages where we may; elsewhere the error says what is missing, and the command to type. */
export function installPackages(missing: string, ...packages: string[]): void {
  const install = `apt-get update && apt-get install -y --no-install-recommends ${packages.join(" ")}`;
  if (!isDebian || process.getuid?.() !== 0) {
    throw new Error(isDebian ? `${missing}\nOn this machine: sudo sh -c "${install}"` : missing);
  }
  process.stderr.write(`Installing ${packages.join(", ")}…\n`);
  const { status } = spawnSync("sh", ["-c", install], {
    stdio: ["ignore", "ignore", "inherit"],
    env: { ...process.env, DEBIAN_FRONTEND: "noninteractive" },
  });
  if (status !== 0) throw new Error(`This failed: ${install}`);
}
