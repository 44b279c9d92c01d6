/** The versions of the player's save from before the editor wrote over it. */

import { html, render } from "lit-html";
import { askPlayer } from "../../../page/actions/dialogs.ts";
import { closeLikeMenu } from "../../../page/controls/close_like_menu.ts";
import { setLine } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { bridgeState } from "../../../page/game/bridge_state.ts";
import { newestAnswers } from "../../../page/newest_answer.ts";
import { recordOf } from "../../../shared/loose_values.ts";
import { type EarlierSave, MAY_BE_LOADED } from "../shared/editor_files.ts";
import type { EditorOpenSave } from "../shared/editor_messages.ts";
import { isFromEditor, tellEditor } from "./editor_window.ts";
import { onEditorFile } from "./file_requests.ts";
import { editorFrame } from "./load_editor.ts";
import { hasUnsavedChanges } from "./unsaved_changes.ts";

const { editorEarlier, editorEarlierList, editorEarlierStatus } = elementGroup({
  editorEarlier: "details",
  editorEarlierList: "ul",
  editorEarlierStatus: "p",
});

type Save = NonNullable<EditorOpenSave["zorvEditorSave"]>;

const answers = newestAnswers();

/** The one that the player has before him. */
let open: Save | null = null;
/** Whose earlier versions are listed. */
let listed = "";

/** The player may have saved several times in a minute. */
const timeOf = (savedAt: string): string =>
  new Date(savedAt).toLocaleString(undefined, { dateStyle: "short", timeStyle: "medium" });

async function earlierOf(save: Save | null): Promise<EarlierSave[]> {
  const reply = save && (await zorv.tarvEditorEarlierSaves(save.path));
  return reply?.ok ? reply.saves : [];
}

async function list(save: Save | null): Promise<void> {
  const path = save?.path ?? "";
  if (path !== listed) setLine(editorEarlierStatus, "Each save is kept before the editor writes over it.");
  listed = path;
  const earlier = await answers.wait(earlierOf(save));
  if (!earlier) return;
  editorEarlier.hidden = !earlier.length;
  render(
    earlier.map(
      (version) => html`<li>
        <time datetime=${version.savedAt} data-i18n-skip>${timeOf(version.savedAt)}</time>
        <button class="plain" @click=${(click: MouseEvent) => save && putBack(click, save, version)}>Put back</button>
      </li>`,
    ),
    editorEarlierList,
  );
}

async function putBack({ detail }: MouseEvent, save: Save, version: EarlierSave): Promise<void> {
  // By the second click of two, another save stands in its place.
  if (detail > 1 || !(await isMeant(save, version))) return;
  const reply = await zorv.tarvEditorPutSaveBack(save.path, version.id);
  if (!reply.ok) return setLine(editorEarlierStatus, reply.message ?? "", "bad");
  tellEditor({ zorvEditorFileChanged: save.path });
  await list(open ?? save);
  setLine(editorEarlierStatus, "It is back.", "ok");
}

async function isMeant({ path, character }: Save, { savedAt }: EarlierSave) {
  const { isPlaying } = await zorv.tarvEditorGameState(!bridgeState.bridgeOnline);
  const file = path.split(/[/\\]/).at(-1);
  const name = character ? `${file} (${character})` : file;
  const text = [
    `${name} will be as it was on ${timeOf(savedAt)}.`,
    ...(hasUnsavedChanges() ? ["Your changes in the editor are not saved."] : []),
    ...(isPlaying ? [MAY_BE_LOADED] : []),
  ];
  return askPlayer({ title: "Put this save back?", text: text.join("\n\n"), confirm: "Put back" });
}

export function wireEarlierSaves(): void {
  closeLikeMenu(editorEarlier);
  // A click into the editor is heard there alone.
  window.addEventListener("blur", () => {
    if (document.activeElement === editorFrame) editorEarlier.open = false;
  });
  window.addEventListener("message", (event: MessageEvent<unknown>) => {
    const { zorvEditorSave: told } = recordOf(event.data) as Partial<EditorOpenSave>;
    if (told === undefined || !isFromEditor(event)) return;
    open = told;
    void list(open);
  });
  // It may be one that the editor can't open: an earlier version of it is what the player needs then.
  onEditorFile((path) => void list(open ?? { path, character: "" }));
}
