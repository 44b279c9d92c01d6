import assert from "node:assert/strict";
import { test } from "node:test";
import { findBrowser } from "./find_browser.ts";
import type { Machine } from "./machine.ts";

const machine = (
  platform: NodeJS.Platform,
  env: Record<string, string>,
  home: string,
  programs: string[],
): Machine => ({ platform, env, home, isProgram: (path) => programs.includes(path) });

const linux = (programs: string[], choice = "") =>
  machine("linux", { PATH: "/usr/bin::bin:/opt/bin:/snap/bin", ZORV_BROWSER: choice }, "/home/ann", programs);

const windows = (programs: string[], choice = "") =>
  machine(
    "win32",
    {
      PATH: "C:\\Windows;D:\\Tools",
      ProgramFiles: "C:\\Program Files",
      "ProgramFiles(x86)": "C:\\Program Files (x86)",
      LOCALAPPDATA: "C:\\Users\\Ann\\AppData\\Local",
      ZORV_BROWSER: choice,
    },
    "C:\\Users\\Ann",
    programs,
  );

const mac = (programs: string[]) => machine("darwin", {}, "/Users/ann", programs);

const EDGE = "C:\\Program Files (x86)\\Microsoft\\Edge\\Application\\msedge.exe";
const OWN_CHROME = "C:\\Users\\Ann\\AppData\\Local\\Google\\Chrome\\Application\\chrome.exe";
const MAC_EDGE = "/Applications/Microsoft Edge.app/Contents/MacOS/Microsoft Edge";
const MAC_CHROME = "/Users/ann/Applications/Google Chrome.app/Contents/MacOS/Google Chrome";

test("the chosen browser comes first, then the usual ones in their order", () => {
  const cases: [what: string, Machine, browser: string][] = [
    ["on PATH", linux(["/opt/bin/google-chrome", "/usr/bin/microsoft-edge"]), "/opt/bin/google-chrome"],
    ["Chromium before Chrome", linux(["/usr/bin/google-chrome", "/opt/bin/chromium"]), "/opt/bin/chromium"],
    ["Debian's other name", linux(["/usr/bin/chromium-browser"]), "/usr/bin/chromium-browser"],
    [
      "no snap, nor what starts one",
      linux(["/snap/bin/chromium", "/usr/bin/chromium-browser", "/usr/bin/google-chrome"]),
      "/usr/bin/google-chrome",
    ],
    ["a path", linux(["/usr/bin/chromium", "/my/brave"], "/my/brave"), "/my/brave"],
    ["a command", linux(["/usr/bin/chromium", "/opt/bin/brave"], "brave"), "/opt/bin/brave"],
    ["Chrome before Edge", windows([EDGE, OWN_CHROME]), OWN_CHROME],
    ["Edge alone", windows([EDGE]), EDGE],
    ["a Windows command", windows([EDGE, "D:\\Tools\\brave.exe"], "brave"), "D:\\Tools\\brave.exe"],
    ["a Windows path", windows([EDGE, "D:\\b.exe"], "D:\\b.exe"), "D:\\b.exe"],
    ["a user's own application", mac([MAC_EDGE, MAC_CHROME]), MAC_CHROME],
    ["a shared application", mac([MAC_EDGE]), MAC_EDGE],
  ];
  for (const [what, told, browser] of cases) assert.equal(findBrowser(told), browser, what);
});

test("without a browser, the error says what to do", () => {
  const cases: [Machine, RegExp][] = [
    [linux(["/usr/bin/chromium"], "brave"), /^Error: ZORV_BROWSER names no program .*: brave\. Set it to/],
    [linux(["/usr/bin/chromium"], "/my/brave"), /^Error: ZORV_BROWSER names no program .*: \/my\/brave\. /],
    [
      linux(["bin/chromium", "/snap/bin/chromium"]),
      /Install Google Chrome.* \(neither as a snap.*ZORV_BROWSER/,
    ],
    [windows([]), /Install Google Chrome, Chromium or Microsoft Edge, or set ZORV_BROWSER/],
    [mac([]), /Install Google Chrome/],
  ];
  for (const [told, message] of cases) assert.throws(() => findBrowser(told), message);
});
