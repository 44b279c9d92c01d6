import assert from "node:assert/strict";
import { mkdirSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { test } from "node:test";
import { notOnWindows } from "../../../../test/not_on_windows.ts";
import { temporaryFolder } from "../../../../test/temporary_folder.ts";
import {
  bl4GameRootCandidates,
  collectLegendaryInstallRoots,
  parseEpicManifestItem,
  parseLegendaryInstalledJson,
  parseSteamLibraryFoldersVdf,
  steamLibraryRoots,
  uniquePaths,
} from "./game_folders.ts";

const root = temporaryFolder();

function write(path: string, content: unknown): void {
  mkdirSync(dirname(join(root, path)), { recursive: true });
  writeFileSync(join(root, path), typeof content === "string" ? content : JSON.stringify(content));
}

const inLibrary = (library: string) => [
  `${library}/steamapps/common/Borderlands 4`,
  `${library}/common/Borderlands 4`,
  `${library}/steamapps/common/Borderlands4`,
  `${library}/common/Borderlands4`,
];

test("all launchers are heard in their order, and broken records stop none", {
  skip: notOnWindows.slashes,
}, () => {
  const manifest = (folder: string) => ({ DisplayName: "Borderlands® 4", InstallLocation: folder });
  const game = (folder: string) => ({ title: "Borderlands 4", install_path: folder });
  write("data/Epic/EpicGamesLauncher/Data/Manifests/a.ITEM", {
    ...manifest("/epic"),
    AppName: "Borderlands4",
  });
  write("data/Epic/EpicGamesLauncher/Data/Manifests/b.item", "{");
  write("data/Epic/EpicGamesLauncher/Data/Manifests/c.txt", manifest("/borderlands4/not-a-manifest"));
  write("local/EpicGamesLauncher/Saved/Manifests/a.item", manifest("/borderlands4/saved"));
  write("home/.config/legendary/installed.json", "[");
  write("roaming/legendary/installed.json", { id: game("/legendary") });
  write("roaming/heroic/legendaryConfig/legendary/installed.json", [game("/heroic"), game("/epic")]);
  write("roaming/heroic/legendary/installed.json", [game("/old-heroic")]);
  write("home/.config/heroic/legendaryConfig/legendary/installed.json", [game("/home-heroic")]);
  const libraries = '"libraryfolders" { "0" { "path" "/games" } "1" { "path"\t\t"/more" } }';
  write("home/.steam/steam/steamapps/libraryfolders.vdf", libraries);
  write("home/.local/share/Steam/steamapps/libraryfolders.vdf", libraries);
  const home = join(root, "home");
  const env = {
    HOME: home,
    ProgramFiles: "/programs",
    ProgramData: join(root, "data"),
    LOCALAPPDATA: join(root, "local"),
    APPDATA: join(root, "roaming"),
  };

  const found = bl4GameRootCandidates({ platform: "linux", env, home: "/no/home", extraRoots: ["/extra"] });
  assert.deepEqual(found, [
    "/programs/Epic Games/Borderlands 4",
    "/programs/Epic Games/Borderlands4",
    "/epic",
    "/borderlands4/saved",
    "/legendary",
    "/heroic",
    "/old-heroic",
    "/home-heroic",
    "/extra",
    ...inLibrary(`${home}/.steam/steam`),
    ...inLibrary("/games"),
    ...inLibrary("/more"),
    ...inLibrary(`${home}/.steam/root`),
    ...inLibrary(`${home}/.local/share/Steam`),
    ...inLibrary(`${home}/.var/app/com.valvesoftware.Steam/.local/share/Steam`),
    ...inLibrary("/programs/Steam"),
  ]);

  const withoutHome = { platform: "linux", env: {}, home } as const;
  assert.deepEqual(steamLibraryRoots(withoutHome), []);
  assert.deepEqual(collectLegendaryInstallRoots(withoutHome), ["/home-heroic"]);
});

test("on Windows the usual folders are known, whatever the environment says", () => {
  const found = bl4GameRootCandidates({
    platform: "win32",
    env: { "ProgramFiles(x86)": "D:\\Programs" },
    home: "C:\\Users\\Ann",
    extraRoots: ["c:/program files/epic games/BORDERLANDS4", "E:/Borderlands 4/"],
  });
  assert.deepEqual(found, [
    "C:\\Program Files\\Epic Games\\Borderlands 4",
    "C:\\Program Files\\Epic Games\\Borderlands4",
    "D:\\Programs\\Epic Games\\Borderlands 4",
    "D:\\Programs\\Epic Games\\Borderlands4",
    "E:\\Borderlands 4",
    ...["D:/Programs/Steam", "C:/Program Files/Steam"]
      .flatMap(inLibrary)
      .map((path) => path.replaceAll("/", "\\")),
  ]);
});

test("a launcher's record counts when it names the game and its folder", () => {
  const cases: [record: unknown, folder: string][] = [
    [{ DisplayName: "BORDERLANDS  4", InstallLocation: " D:/Games/Oak " }, "D:\\Games\\Oak"],
    [{ LaunchExecutable: "Borderlands4.exe", InstallLocation: "", installLocation: "D:\\Oak" }, "D:\\Oak"],
    [{ InstallLocation: "D:\\Borderlands 4" }, "D:\\Borderlands 4"],
    [{ DisplayName: "Borderlands 4", InstallLocation: " " }, ""],
    [{ DisplayName: "Borderlands 3", InstallLocation: "D:\\Oak" }, ""],
    [{ DisplayName: "Tales from the Borderlands", AppName: "4a7f", InstallLocation: "D:\\Tales" }, ""],
    [null, ""],
    [["Borderlands 4"], ""],
  ];
  for (const [record, folder] of cases) {
    const text = JSON.stringify(record);
    assert.equal(parseEpicManifestItem(text, "win32"), folder, text);
  }

  const games = [
    null,
    "Borderlands 4",
    { title: "Borderlands 4", install_path: "/a" },
    { app_title: "Borderlands 4", installPath: "/b" },
    { appName: "Borderlands4", dir: "/c" },
    { title: "Borderlands", app_name: "4a7f", install_path: "/d" },
  ];
  for (const file of [games, { ...games }]) {
    assert.deepEqual(parseLegendaryInstalledJson(JSON.stringify(file), "linux"), ["/a", "/b", "/c"]);
  }
  for (const text of ["", "null", "4", "[{]"]) assert.deepEqual(parseLegendaryInstalledJson(text), [], text);
});

test("Steam doubles the backslashes of its libraries", () => {
  const text = String.raw`"0" { "path"		"C:\\Program Files (x86)\\Steam" "label" "" } "1" { "path" "D:\\" }`;
  assert.deepEqual(parseSteamLibraryFoldersVdf(text), ["C:\\Program Files (x86)\\Steam", "D:\\"]);
});

test("letter case tells folders apart, except on Windows", () => {
  const paths = ["/Games/A", " ", "/games/a/", " /Games/A"];
  assert.deepEqual(uniquePaths(paths, "linux"), ["/Games/A", "/games/a"]);
  assert.deepEqual(uniquePaths(["C:\\Games", "c:/games"], "win32"), ["C:\\Games"]);
});
