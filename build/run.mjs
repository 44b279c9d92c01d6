// The way in for every npm command. It must run before anything is installed, so it needs Node.js alone.
import { spawn, spawnSync } from "node:child_process";
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { fileURLToPath } from "node:url";

const root = fileURLToPath(new URL("..", import.meta.url));
const lock = readFileSync(`${root}package-lock.json`, "utf8");
const stamp = `${root}node_modules/.installed-lock`;

const run = (command, args, options = {}) => {
  const { status, error } = spawnSync(command, args, { cwd: root, stdio: "inherit", ...options });
  if (error) throw error;
  return status ?? 1;
};

if (!existsSync(stamp) || readFileSync(stamp, "utf8") !== lock) {
  process.stderr.write("Installing the packages…\n");
  // npm is a script on Windows, which only a shell can start; standard output stays the command's own.
  const status = run("npm ci --no-audit --no-fund", [], { shell: true, stdio: ["inherit", 2, "inherit"] });
  if (status !== 0) process.exit(status);
  writeFileSync(stamp, lock);
}

const command = spawn(process.execPath, ["--import", "tsx", "build/commands.ts", ...process.argv.slice(2)], {
  cwd: root,
  stdio: "inherit",
});
// Whoever ends us means the command.
for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"]) process.on(signal, () => command.kill(signal));
command.once("exit", (code) => {
  process.exitCode = code ?? 1;
});
