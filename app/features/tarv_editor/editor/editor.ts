/** The editor's page: a save with its items, and a place to build one. */

import { html, render, type TemplateResult } from "lit-html";
import { wireClicks } from "../../../page/controls/clicks.ts";
import { ZorvTranslateUi } from "../../../page/language/page_translator.ts";
import { startLanguage } from "../../../page/language/start_language.ts";
import { askApplication, showCards, tellUnsaved, wireApplication } from "./application.ts";
import { drawBuild } from "./build/build_view.ts";
import { buildAgain, buildState, loadKinds } from "./build/builder.ts";
import { lookForGame } from "./give_items.ts";
import { drawWith, redraw } from "./redraw.ts";
import { goOn, openAgain } from "./save/files.ts";
import { drawFile, drawSave } from "./save/save_view.ts";
import { isUnsaved, saveState, selectedRows } from "./save/session.ts";
import { show, type ViewName, view } from "./view.ts";

interface View {
  title: string;
  draw(): TemplateResult;
  /** What stands beside the choice of views. */
  more?(): unknown;
  /** The items at which the player is at work there. */
  codes(): string[];
}

const VIEWS: Readonly<Record<ViewName, View>> = {
  save: {
    title: "Edit a save",
    draw: drawSave,
    more: drawFile,
    codes: () => selectedRows().map(({ code }) => code),
  },
  build: { title: "Build an item", draw: drawBuild, codes: () => [buildState.code].filter(Boolean) },
};

function draw(): void {
  const { draw, more, codes } = VIEWS[view.name];
  const tabs = Object.entries(VIEWS).map(([name, { title }]) => {
    const isShown = name === view.name;
    return html`<button class=${isShown ? "active" : ""} aria-pressed=${isShown}
      @click=${() => show(name as ViewName)}>${title}</button>`;
  });
  render(
    html`<header class="row">
        <nav class="segments">${tabs}</nav>
        ${more?.()}
      </header>
      ${draw()}`,
    document.body,
  );
  showCards(codes());
  tellUnsaved(isUnsaved());
}

// For a look from the browser's console.
Object.assign(window, { ZorvTranslateUi });

wireClicks();
wireApplication(openAgain);
startLanguage();
drawWith(draw);
// The player has been in the game meanwhile, and comes back.
document.documentElement.addEventListener("pointerenter", lookForGame);
void lookForGame();
void loadKinds().then(buildAgain);
void askApplication("loadPrefs", undefined).then((prefs) => {
  if (prefs) saveState.lastPaths = { save: prefs.data.lastSaveFile, profile: prefs.data.lastProfileFile };
  redraw();
  void goOn();
});
