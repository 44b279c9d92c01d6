/** The versions of the player's save from before the editor wrote over it. */

import { html, render } from "lit-html";
import { confirmFirst } from "../../../page/actions/dialogs.ts";
import { closeLikeMenu } from "../../../page/controls/close_like_menu.ts";
import { setLine } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { newestAnswers } from "../../../page/newest_answer.ts";
import { partyState } from "../../party/page/index.ts";
import { type EarlierSave, MAY_BE_LOADED } from "../shared/editor_files.ts";
import { tellEditor } from "./editor_window.ts";
import { onEditorFile } from "./file_requests.ts";
import { editorFrame } from "./load_editor.ts";
import { hasUnsavedChanges } from "./unsaved_changes.ts";

const { editorEarlier, editorEarlierList, editorEarlierStatus } = elementGroup({
  editorEarlier: "details",
  editorEarlierList: "ul",
  editorEarlierStatus: "p",
});

const answers = newestAnswers();

/** The player may have saved several times in a minute. */
const timeOf = (savedAt: string): string =>
  new Date(savedAt).toLocaleString(undefined, { dateStyle: "short", timeStyle: "medium" });

/** The file in the editor, which they were. */
async function showFor(path: string): Promise<void> {
  const reply = await answers.wait(zorv.tarvEditorEarlierSaves(path));
  if (!reply) return;
  const saves = reply.ok ? reply.saves : [];
  editorEarlier.hidden = !saves.length;
  render(
    saves.map(
      (save) => html`<li>
        <time datetime=${save.savedAt} data-i18n-skip>${timeOf(save.savedAt)}</time>
        <button class="plain" @click=${(click: MouseEvent) => putBack(click, path, save)}>Put back</button>
      </li>`,
    ),
    editorEarlierList,
  );
}

async function putBack({ detail }: MouseEvent, path: string, { id }: EarlierSave): Promise<void> {
  // By the second click of two, another save stands in its place.
  if (detail > 1 || !(await isMeant())) return;
  const reply = await zorv.tarvEditorPutSaveBack(path, id);
  if (!reply.ok) return setLine(editorEarlierStatus, reply.message ?? "", "bad");
  tellEditor({ zorvEditorFileChanged: path });
  await showFor(path);
  setLine(editorEarlierStatus, "It is back.", "ok");
}

async function isMeant(): Promise<boolean> {
  const reasons = [
    ...(hasUnsavedChanges() ? ["Your changes in the editor are not saved."] : []),
    ...(partyState.players.length ? [MAY_BE_LOADED] : []),
  ];
  return !reasons.length || confirmFirst("Put this save back?", reasons.join("\n\n"), "Put back");
}

export function wireEarlierSaves(): void {
  closeLikeMenu(editorEarlier);
  // A click into the editor is heard there alone.
  window.addEventListener("blur", () => {
    if (document.activeElement === editorFrame) editorEarlier.open = false;
  });
  let shown = "";
  onEditorFile((path) => {
    if (path !== shown) setLine(editorEarlierStatus, "Each save is kept before the editor writes over it.");
    shown = path;
    void showFor(path);
  });
}
