/** The set-up's page: from the look at this computer to the application's first start. */

import { locales } from "../../../page/language/catalog.ts";
import { zorvI18n } from "../../../page/language/language.ts";
import { startLanguage } from "../../../page/language/start_language.ts";
import { messageOf } from "../../../shared/errors.ts";
import type { GameSetupResult } from "../../game_files/shared/index.ts";
import type { LinuxInstallResult, LinuxSetupApi } from "../shared/setup_operations.ts";

declare const linuxSetup: LinuxSetupApi;

const element = <Tag extends keyof HTMLElementTagNameMap>(tag: Tag, id: string) => {
  const found = document.querySelector<HTMLElementTagNameMap[Tag]>(`${tag}#${id}`);
  if (!found) throw new Error(`The page has no ${tag} "${id}"`);
  return found;
};

const heading = element("h1", "heading");
const intro = element("p", "intro");
const loading = element("p", "loading");
const options = element("div", "options");
const footer = element("footer", "footer");
const gameCard = element("section", "gameCard");
const setupGame = element("input", "setupGame");
const gameOptions = element("div", "gameOptions");
const gameRoot = element("select", "gameRoot");
const gameStatus = element("p", "gameStatus");
const progress = element("progress", "progress");
const statusLine = element("p", "status");
const result = element("section", "result");
const gameResult = element("p", "gameResult");
const [browse, install, finishGame, launch] = ["browse", "install", "finishGame", "launch"].map((id) =>
  element("button", id),
) as [HTMLButtonElement, HTMLButtonElement, HTMLButtonElement, HTMLButtonElement];

let busy = false;

type Kind = "" | "ok" | "warning" | "bad";

function say(text: string, kind: Kind = ""): void {
  statusLine.textContent = text;
  statusLine.className = `line ${kind}`;
}

function setBusy(isBusy: boolean): void {
  busy = isBusy;
  for (const control of [setupGame, gameRoot, browse, install, finishGame, launch]) control.disabled = isBusy;
}

function showProgress(percent: unknown): void {
  progress.hidden = false;
  if (Number.isFinite(percent)) progress.value = Math.min(100, Math.max(0, Number(percent)));
  else progress.removeAttribute("value");
}

function addGame(root: string, label = root): void {
  if (!root) return;
  if (![...gameRoot.options].some(({ value }) => value === root)) gameRoot.add(new Option(label, root));
  gameRoot.value = root;
}

const showGameOptions = () => {
  gameOptions.hidden = !setupGame.checked;
};

async function inspect(): Promise<void> {
  const found = await linuxSetup.inspect();
  if (!found.ok) throw new Error(found.message);
  element("p", "installPath").textContent = found.installRoot;
  element("span", "version").textContent = found.version ? `Version ${found.version}` : "ZORV for Linux";
  for (const { root, label } of found.gameCandidates) addGame(root, label);
  if (found.gameCandidates.length > 1) gameRoot.value = "";
  setupGame.checked = found.gameCandidates.length > 0;
  showGameOptions();
  gameStatus.textContent = found.gameRunning
    ? "Borderlands 4 is running. Setup will leave it open; game integration will wait until it is closed."
    : "The game can stay closed during setup.";
  loading.hidden = true;
  options.hidden = false;
  footer.hidden = false;
}

async function chooseGame(): Promise<void> {
  // The chooser is a window of its own, beside which this one could be used.
  setBusy(true);
  const { ok, root = "", message = "" } = await linuxSetup.chooseGame().finally(() => setBusy(false));
  if (ok) addGame(root);
  else say(message, "bad");
}

async function runInstall(isRetry: boolean): Promise<void> {
  if (busy) return;
  if (setupGame.checked && !gameRoot.value) {
    say(
      "Choose the Borderlands 4 folder, or turn off game integration to install the desktop app on its own.",
      "bad",
    );
    return;
  }
  setBusy(true);
  say(isRetry ? "Finishing game setup…" : "Installing ZORV…");
  showProgress(undefined);
  try {
    const reply = await linuxSetup.install({ gameRoot: gameRoot.value, setupGame: setupGame.checked });
    if (!reply.ok) throw new Error(reply.message || "Installation could not finish.");
    showResult(reply);
  } catch (error) {
    say(messageOf(error), "bad");
  }
  progress.hidden = true;
  setBusy(false);
}

function showResult({ message, game }: LinuxInstallResult): void {
  const isPending = game?.state === "pending";
  const texts = isPending ? PENDING : COMPLETE;
  heading.textContent = texts.heading;
  intro.textContent = texts.intro;
  element("h2", "resultTitle").textContent = texts.title;
  element("p", "resultMessage").textContent =
    message || "Open ZORV from your applications menu whenever you need it.";
  tellGame(game);
  say(texts.status, texts.kind);
  gameCard.hidden = !isPending;
  element("label", "setupGameLabel").hidden = isPending;
  gameStatus.hidden = isPending;
  install.hidden = true;
  finishGame.hidden = !isPending;
  launch.hidden = false;
  result.hidden = false;
  // What is new comes first.
  options.prepend(result);
}

function tellGame(game: GameSetupResult | undefined): void {
  gameResult.textContent = game?.message ?? "";
  gameResult.className = game?.state === "pending" ? "warning" : "quiet";
}

const PENDING = {
  heading: "Desktop installed.",
  intro: "The desktop app is ready. You can finish game integration below.",
  title: "Desktop app installed",
  status: "Game integration still needs attention.",
  kind: "warning",
} as const;

const COMPLETE = {
  heading: "Installation complete.",
  intro: "ZORV is ready to use. Your app settings stay in place.",
  title: "ZORV is installed.",
  status: "Installation complete.",
  kind: "ok",
} as const;

async function launchInstalled(): Promise<void> {
  launch.disabled = true;
  const { ok, message } = await linuxSetup
    .launch()
    .catch((error) => ({ ok: false, message: messageOf(error) }));
  if (ok) return;
  launch.disabled = false;
  say(message || "Could not launch ZORV.", "bad");
}

// Nobody has chosen a language yet: the host says which one the system speaks.
zorvI18n.setLanguage(locales.find((code) => code.slice(0, 2) === location.search.slice(1, 3)));
startLanguage();

setupGame.addEventListener("change", showGameOptions);
browse.addEventListener("click", chooseGame);
install.addEventListener("click", () => runInstall(false));
finishGame.addEventListener("click", () => runInstall(true));
launch.addEventListener("click", launchInstalled);
linuxSetup.onProgress(({ message, percent }) => {
  showProgress(percent);
  say(message || "Installing ZORV…");
});
// The host answers for the user: an installation is brought to its end.
window.addEventListener("beforeunload", (event) => {
  if (busy) event.preventDefault();
});

inspect().catch((error) => {
  loading.textContent = messageOf(error);
  loading.classList.add("bad");
});
