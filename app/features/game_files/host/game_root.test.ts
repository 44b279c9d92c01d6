import assert from "node:assert/strict";
import { join, resolve } from "node:path";
import { test } from "node:test";
import { detectStoreKind, normalizeToGameRoot } from "./game_root.ts";
import { oak2VersionLooksLikeRequired, parseOak2DisplayVersion } from "./install/oak2_install.ts";

test("whichever folder of the game a player knows, it leads to the game", () => {
  const game = resolve("/games/Borderlands 4");
  for (const inside of [
    "",
    "SDK_MODS",
    "OakGame",
    "OakGame/Binaries",
    "OakGame/Binaries/Win64",
    "oakgame/binaries/win64/plugins",
  ]) {
    assert.equal(normalizeToGameRoot(` ${join(game, inside)} `), game, inside);
  }
  assert.equal(normalizeToGameRoot("/other/Win64"), resolve("/other/Win64"));
  assert.equal(normalizeToGameRoot(" "), "");
});

test("a game's folder tells the store that it is from", () => {
  const cases = {
    "D:/SteamLibrary/steamapps/common/Borderlands 4": "steam",
    "D:\\Steam\\heroic\\Borderlands 4": "steam",
    "C:\\Program Files\\Epic Games\\Borderlands4": "epic",
    "/home/ann/Games/Heroic/Borderlands4": "heroic",
    "/games/legendary/b4": "legendary",
    "/games/streaming": "unknown",
  };
  for (const [path, store] of Object.entries(cases)) assert.equal(detectStoreKind(path), store, path);
});

test("the SDK's version is read from its settings", () => {
  const toml = '\uFEFF[pyunrealsdk]\r\n  display_version = "0.10.1" # shown\r\n';
  assert.equal(parseOak2DisplayVersion(toml), "0.10.1");
  const cases = {
    "0.3": true,
    "0.10.1": true,
    "0.4-beta": true,
    "1.0": true,
    "0.2": false,
    "v0.3": false,
    "": false,
  };
  for (const [version, isEnough] of Object.entries(cases)) {
    assert.equal(oak2VersionLooksLikeRequired(version), isEnough, version);
  }
});
