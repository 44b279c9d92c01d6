/** Which installation of the game is meant. Nothing is changed in any before the player has said so. */

import { html, render } from "lit-html";
import { attempt } from "../../../page/attempt.ts";
import { onClick } from "../../../page/controls/clicks.ts";
import { setTextValue } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { tellFolder } from "./components.ts";
import { refreshVersionInfo, sdkModsPath, type UpdateReport } from "./versions.ts";

const { updatesGames } = elementGroup({ updatesGames: "div" });

let remembered = "";

export async function restoreRememberedUserPaths(): Promise<void> {
  const { data } = await zorv.loadTarvEditorPrefs();
  remembered = data?.sdkModsPath ?? "";
  if (remembered && !sdkModsPath.value) setTextValue(sdkModsPath, remembered);
}

export function rememberFolder(path: string): void {
  if (path === remembered) return;
  remembered = path;
  const keep = async () => {
    const reply = await zorv.saveTarvEditorPrefs({ sdkModsPath: path });
    if (reply.ok) return;
    // He may choose it again.
    remembered = "";
    throw new Error(reply.message);
  };
  void attempt("remember paths failed", keep, console.warn);
}

export function chooseFolder(path: string): void {
  setTextValue(sdkModsPath, path);
  rememberFolder(path);
}

function checkFolder(): void {
  // Windows' "Copy as path" writes it in quotes.
  const path = sdkModsPath.value.trim().replace(/^"(.*)"$/, "$1");
  setTextValue(sdkModsPath, path);
  if (path) rememberFolder(path);
  tellFolder(path);
  void attempt("version info load failed", refreshVersionInfo);
}

export function drawGameChoice({ sdkTarget }: UpdateReport): void {
  const { ok, candidates = [] } = sdkTarget;
  updatesGames.hidden = ok || candidates.length < 2;
  render(
    candidates.map(
      (path) => html`<button class="onward" data-choose-game=${path} data-i18n-skip>${path}</button>`,
    ),
    updatesGames,
  );
}

export function wireGameFolder(): void {
  sdkModsPath.addEventListener("change", checkFolder);
  onClick("[data-choose-game]", ({ dataset }) => {
    setTextValue(sdkModsPath, dataset.chooseGame);
    checkFolder();
  });
}
