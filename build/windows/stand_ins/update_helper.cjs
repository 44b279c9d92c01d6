/* Does what the two scripts of an update do, which Wine has no PowerShell for, with the data that they get. */
const { spawn, spawnSync } = require("node:child_process");
const { createHash } = require("node:crypto");
const { once } = require("node:events");
const { existsSync, openSync, readFileSync, writeFileSync } = require("node:fs");
const { setTimeout: delay } = require("node:timers/promises");

const [payload, settings] = process.argv.slice(2);
const decoded = (text) => JSON.parse(Buffer.from(text, "base64"));
const data = decoded(payload);

function bootstrap() {
  const stdio = ["ignore", openSync(data.stdout, "w"), openSync(data.stderr, "w")];
  const helper = spawn(process.execPath, [__filename, data.payload, settings], { detached: true, stdio });
  helper.unref();
  writeFileSync(data.pidFile, `${helper.pid}`);
}

async function authorized() {
  writeFileSync(data.readyFile, data.readyToken);
  for (const end = Date.now() + 15_000; Date.now() < end; await delay(50)) {
    if (existsSync(data.authorizeFile)) return readFileSync(data.authorizeFile, "utf8") === data.readyToken;
  }
  return false;
}

async function applicationHasEnded() {
  for (;;) {
    try {
      process.kill(data.waitPid, 0);
    } catch {
      return;
    }
    await delay(50);
  }
}

function install(args) {
  const digest = createHash("sha256").update(readFileSync(data.installer)).digest("hex");
  if (digest !== data.sha256) throw new Error("The installer has changed since it was downloaded.");
  // Wine may start its desktop for it, which would hold the installer's streams for as long as it lives.
  const { status } = spawnSync(data.installer, [args], { windowsVerbatimArguments: true, stdio: "ignore" });
  if (status !== 0) throw new Error(`Installer exited with code ${status}`);
}

function startVersion() {
  const start = { cwd: data.target, env: decoded(settings), detached: true, stdio: "ignore" };
  return spawn(data.executable, [], start);
}

async function failsAtOnce() {
  const ended = once(startVersion(), "exit").catch(() => [1]);
  const [code] = await Promise.race([ended, delay(60_000, [0], { ref: false })]);
  return code !== 0;
}

async function help() {
  if (!(await authorized())) throw new Error("Updater activation was not authorized after helper startup");
  await applicationHasEnded();
  try {
    install(data.arguments);
    if (!(await failsAtOnce())) process.exit();
    install(`/BACK ${data.arguments}`);
    throw new Error("The new version failed at once and was taken back.");
  } catch (error) {
    startVersion().unref();
    throw error;
  }
}

if (data.script) bootstrap();
else help().catch((error) => writeFileSync(data.errorLog, error.message));
