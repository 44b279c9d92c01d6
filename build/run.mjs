// The way in for every npm command. It must run before anything is installed, so it needs Node.js alone.
import { spawnSync } from "node:child_process";
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { fileURLToPath } from "node:url";

process.chdir(fileURLToPath(new URL("..", import.meta.url)));
const lock = readFileSync("package-lock.json", "utf8");
const stamp = "node_modules/.installed-lock";

if (!existsSync(stamp) || readFileSync(stamp, "utf8") !== lock) {
  process.stderr.write("Installing the packages…\n");
  // npm is a script on Windows, which only a shell can start; standard output stays the command's own.
  const install = { shell: true, stdio: ["inherit", 2, "inherit"] };
  const { status, error } = spawnSync("npm ci --include=dev --no-audit --no-fund", install);
  if (error) throw error;
  if (status !== 0) process.exit(status ?? 1);
  writeFileSync(stamp, lock);
}

// From here on, TypeScript runs as well.
await import("tsx");
await import("./commands.ts");
