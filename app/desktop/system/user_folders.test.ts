import assert from "node:assert/strict";
import { test } from "node:test";
import { profileFolder } from "./user_folders.ts";

test("the profile lies where each system keeps such things", () => {
  const cases: [NodeJS.Platform, env: Record<string, string>, home: string, folder: string][] = [
    ["linux", {}, "/home/ann", "/home/ann/.config/tools"],
    ["linux", { XDG_CONFIG_HOME: "/data/settings" }, "/home/ann", "/data/settings/tools"],
    ["linux", { XDG_CONFIG_HOME: "settings" }, "/home/ann", "/home/ann/.config/tools"],
    ["linux", { XDG_CONFIG_HOME: "" }, "/home/ann", "/home/ann/.config/tools"],
    ["win32", { APPDATA: "D:\\Roaming" }, "C:\\Users\\Ann", "D:\\Roaming\\tools"],
    ["win32", {}, "C:\\Users\\Ann", "C:\\Users\\Ann\\AppData\\Roaming\\tools"],
    ["darwin", { XDG_CONFIG_HOME: "/x" }, "/Users/ann", "/Users/ann/Library/Application Support/tools"],
  ];
  for (const [platform, env, home, folder] of cases) {
    assert.equal(profileFolder("tools", { platform, env, home }), folder);
  }
});
