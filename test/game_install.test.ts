import assert from "node:assert/strict";
import { existsSync, mkdirSync, readFileSync, symlinkSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { test } from "node:test";
import { writeGameFolder } from "../practice/game_folder.ts";
import { launch, newHome } from "./application.ts";
import { notOnWindows } from "./not_on_windows.ts";

const INSTALL = "--install-sdkmods-and-exit";

test("one command finds the game and makes it ready; its output is the reply alone", async () => {
  const home = await newHome();
  const missing = await launch(home, { args: [INSTALL] }).ended;
  assert.equal(missing.code, 2);
  assert.equal(JSON.parse(missing.output).message, "Choose your Borderlands 4 game folder.");

  const gameRoot = await writeGameFolder(home.folder);
  const { code, output, errors } = await launch(home, { args: [INSTALL] }).ended;
  const reply = JSON.parse(output);
  assert.deepEqual([code, reply.ok, errors], [0, true, ""], reply.message);
  assert.ok(existsSync(join(gameRoot, "sdk_mods/Plovrin.sdkmod")));
});

test("a game that runs is left alone", { skip: notOnWindows.links }, async () => {
  const home = await newHome();
  const gameRoot = await writeGameFolder(home.folder);
  const process = join(home.env.ZORV_PROCESSES, "4711");
  mkdirSync(process);
  writeFileSync(join(process, "cmdline"), `${gameRoot}/OakGame/Binaries/Win64/Borderlands4.exe\0`);
  symlinkSync(gameRoot, join(process, "cwd"));
  const path = `--sdk-mods-path=${join(gameRoot, "sdk_mods")}`;
  const { code, output } = await launch(home, { args: [INSTALL, path] }).ended;
  assert.equal(code, 2);
  assert.match(JSON.parse(output).message, /^Borderlands 4 is running/);
  assert.ok(!existsSync(join(gameRoot, "sdk_mods")));
});

test("on Linux, the game's Windows loads what was installed", { skip: notOnWindows.onlyLinux }, async () => {
  const home = await newHome();
  await writeGameFolder(home.folder);
  const prefix = join(home.folder, "steamapps/compatdata/1285190/pfx");
  const libraries = join(prefix, "drive_c/windows/system32");
  mkdirSync(libraries, { recursive: true });
  const runtime = ["vcruntime140.dll", "msvcp140.dll"];
  for (const name of runtime) writeFileSync(join(libraries, name), "Microsoft's");
  const registry = join(prefix, "user.reg");
  writeFileSync(registry, "WINE REGISTRY Version 2\n");
  assert.equal((await launch(home, { args: [INSTALL] }).ended).code, 0);
  assert.match(readFileSync(registry, "utf8"), /"dsound"="native,builtin"/);
});
