/** The editor's page: a save with its items, and a place to build one. */

import { render, type TemplateResult } from "lit-html";
import { wireInvisibleSigns } from "../../../page/controls/invisible_signs.ts";
import { wireListKeys } from "../../../page/controls/list_keys.ts";
import { wireNextEntry } from "../../../page/controls/next_entry.ts";
import { wireNumberFields } from "../../../page/controls/number_fields.ts";
import { wirePastedCodes } from "../../../page/controls/pasted_codes.ts";
import { wireUnfoldedLists } from "../../../page/controls/unfolded_lists.ts";
import { wireUnmeantClicks } from "../../../page/controls/unmeant_clicks.ts";
import { ZorvTranslateUi } from "../../../page/language/page_translator.ts";
import { startLanguage } from "../../../page/language/start_language.ts";
import type { EditorViewName } from "../shared/editor_messages.ts";
import { askApplication, showCards, tellCardPlace, tellNews, wireApplication } from "./application.ts";
import { drawBuild } from "./build/build_view.ts";
import { buildAgain, codesOfBuilt, loadKinds } from "./build/builder.ts";
import { lookForGame } from "./give_items.ts";
import { drawWith, redraw } from "./redraw.ts";
import { goOn, openAgain } from "./save/files.ts";
import { codesOfSelected } from "./save/item_edits.ts";
import { drawSave } from "./save/save_view.ts";
import { isUnsaved, openSave, saveState } from "./save/session.ts";
import { show, view } from "./view.ts";

interface View {
  draw(): TemplateResult;
  /** The items at which the player is at work there now: gives their codes as they are once asked for. */
  codesOf(): () => string[];
}

const VIEWS: Readonly<Record<EditorViewName, View>> = {
  save: { draw: drawSave, codesOf: codesOfSelected },
  build: { draw: drawBuild, codesOf: codesOfBuilt },
};

function draw(): void {
  const { draw, codesOf } = VIEWS[view.name];
  render(draw(), document.body);
  tellNews({ zorvEditorView: view.name });
  showCards(codesOf()());
  tellCardPlace();
  tellNews({ zorvEditorUnsaved: isUnsaved() });
  tellNews({ zorvEditorSave: openSave() });
}

// For a look from the browser's console.
Object.assign(window, { ZorvTranslateUi });

wireUnmeantClicks();
wireListKeys();
wireInvisibleSigns();
wirePastedCodes();
wireNumberFields();
wireNextEntry();
wireUnfoldedLists();
wireApplication({ codesOf: () => VIEWS[view.name].codesOf(), openAgain, show });
startLanguage();
drawWith(draw);
new ResizeObserver(tellCardPlace).observe(document.body);
// Questions come and go there.
new MutationObserver(tellCardPlace).observe(document.body, { childList: true });
// The player has been in the game meanwhile, and comes back.
document.documentElement.addEventListener("pointerenter", lookForGame);
void lookForGame();
void loadKinds().then(buildAgain);
void askApplication("loadPrefs", undefined).then((prefs) => {
  if (prefs) saveState.lastPaths = { save: prefs.data.lastSaveFile, profile: prefs.data.lastProfileFile };
  redraw();
  void goOn();
});
