import assert from "node:assert/strict";
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from "node:fs";
import { dirname, join, resolve } from "node:path";
import { test } from "node:test";
import { writeGameFolder } from "../../../../practice/game_folder.ts";
import { notOnWindows } from "../../../../test/not_on_windows.ts";
import { temporaryFolder } from "../../../../test/temporary_folder.ts";
import { createGameTools } from "../../game_files/host/index.ts";
import { launcherScript } from "./desktop_entries.ts";
import { locations } from "./install_locations.ts";
import { createService } from "./linux_setup_service.ts";

const placeIn = (profile: string) => ({
  packaged: true,
  profile,
  resources: ".",
  appResources: resolve("app/resources"),
});

test("what can't be installed leaves the home as it was", { skip: notOnWindows.onlyLinux }, async () => {
  const downloads = temporaryFolder();
  const home = temporaryFolder();
  const place = placeIn(home);
  const { machine, ...tools } = createGameTools(place);
  const file = (name: string, text: string) => {
    writeFileSync(join(downloads, name), text);
    return join(downloads, name);
  };
  const broken = JSON.stringify({ ok: false, missing: ["dist"], error: "The download is not complete." });
  const cases: [imagePath: string, userId: number, message: RegExp][] = [
    [file("good", "\x7fELF"), 0, /^Run Setup as your normal desktop user\./],
    ["", 1000, /^Run the downloaded ZORV AppImage to install it\.$/],
    [file("page", "<!doctype html>"), 1000, /not a valid executable file\.$/],
    [file("cut", "\x7fELF"), 1000, /^The download is not complete\.$/],
  ];
  for (const [imagePath, userId, expected] of cases) {
    const service = createService({
      ...place,
      toolFolder: "app/python",
      imagePath,
      tools: { ...tools, machine: { ...machine, home, userId, run: async () => broken } },
    });
    const { ok, message } = await service.install({ gameRoot: "", setupGame: false }, () => {});
    assert.equal(ok, false);
    assert.match(message, expected);
  }
  assert.deepEqual(readdirSync(home), []);
});

test("where the game can't be made ready, the application is installed, and the rest is left open", {
  skip: notOnWindows.onlyLinux,
}, async () => {
  const home = temporaryFolder();
  const place = placeIn(join(home, "profile"));
  const imagePath = join(home, "download");
  writeFileSync(imagePath, "\x7fELF");
  const { machine, ...tools } = createGameTools(place);
  const run = async () => JSON.stringify({ ok: true, missing: [] });
  const service = createService({
    ...place,
    toolFolder: "app/python",
    imagePath,
    tools: { ...tools, machine: { ...machine, home, userId: 1000, run } },
  });
  const { root, image, launcher, receipt } = locations(home);
  mkdirSync(root, { recursive: true });
  mkdirSync(dirname(launcher), { recursive: true });
  // Only of the same game does it still know the saves.
  const before = launcherScript(image, "/the game's Windows");
  for (const [lastGame, isKnown] of [
    [home, true],
    ["/another game", false],
  ] as const) {
    writeFileSync(launcher, before);
    const last = { schema: 1, appPath: image, game: { state: "installed", root: lastGame } };
    writeFileSync(receipt, JSON.stringify(last));
    const { ok, game } = await service.install({ gameRoot: home, setupGame: true }, () => {});
    assert.deepEqual([ok, game?.state], [true, "pending"]);
    assert.match(game?.message ?? "", /That is not a Borderlands 4 installation/);
    assert.equal(readFileSync(launcher, "utf8") === before, isKnown);
  }
});

test("a game that was chosen by hand is offered again", { skip: notOnWindows.onlyLinux }, async () => {
  const home = temporaryFolder();
  const [root, later] = [
    await writeGameFolder(join(home, "Games")),
    await writeGameFolder(join(home, "More")),
  ];
  const { receipt, image } = locations(home);
  mkdirSync(dirname(receipt), { recursive: true });
  writeFileSync(receipt, JSON.stringify({ schema: 1, appPath: image, game: { state: "pending", root } }));
  const place = placeIn(home);
  const { machine, ...tools } = createGameTools(place);
  // In the application.
  await tools.remember(later);
  const service = createService({
    ...place,
    toolFolder: "app/python",
    imagePath: "",
    tools: { ...tools, machine: { ...machine, home, env: {} } },
  });
  const offered = (await service.inspect()).gameCandidates.map((game) => game.root);
  assert.deepEqual(offered.toSorted(), [root, later]);
});
