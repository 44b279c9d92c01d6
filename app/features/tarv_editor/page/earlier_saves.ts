/** The versions of the player's save from before the editor wrote over it. */

import { html, render } from "lit-html";
import { elementGroup } from "../../../page/elements.ts";
import { setLine } from "../../../page/lines.ts";
import { newestAnswers } from "../../../page/newest_answer.ts";
import type { EarlierSave } from "../shared/editor_files.ts";
import { onEditorFile } from "./file_requests.ts";
import { loadEditor } from "./load_editor.ts";

const { editorEarlier, editorEarlierList, editorEarlierStatus } = elementGroup({
  editorEarlier: "details",
  editorEarlierList: "ul",
  editorEarlierStatus: "p",
});

const answers = newestAnswers();

const timeOf = (savedAt: string): string =>
  new Date(savedAt).toLocaleString(undefined, { dateStyle: "short", timeStyle: "short" });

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
        <button class="plain" @click=${() => putBack(path, save)}>Put back</button>
      </li>`,
    ),
    editorEarlierList,
  );
}

async function putBack(path: string, { id }: EarlierSave): Promise<void> {
  const reply = await zorv.tarvEditorPutSaveBack(path, id);
  if (!reply.ok) return setLine(editorEarlierStatus, reply.message ?? "", "bad");
  // What the editor shows is not in the file any more.
  await Promise.all([showFor(path), loadEditor({ force: true })]);
  setLine(editorEarlierStatus, "It is back. Open the save again to see it.", "ok");
}

export function wireEarlierSaves(): void {
  onEditorFile((path) => {
    setLine(editorEarlierStatus, "Each save is kept before the editor writes over it.");
    void showFor(path);
  });
}
