/** A save from its file back to its file: who the character is, and his items. */

import { html, type TemplateResult } from "lit-html";
import { APP_ORIGIN } from "../application.ts";
import { game } from "../give_items.ts";
import { levelField } from "../level_field.ts";
import { drawLine, run, statusLine } from "../status_line.ts";
import { countOf } from "./draft.ts";
import { chooseFile, openLast, save, saveAs, unlock } from "./files.ts";
import { drawItems } from "./items_view.ts";
import { changesIn, edit, type Session, saveState, undo } from "./session.ts";

const { line } = saveState;

/** As the game has them; of other tracks nothing is known. */
const HIGHEST: Readonly<Record<string, number>> = { Character: 70, Specialization: 701 };
const HIGHEST_OF_ALL = 9999;

export const drawSave = (): TemplateResult =>
  // What is changed while the file is written would be lost.
  html`<main ?inert=${line.isBusy}>
    ${saveState.session ? [drawCharacter(saveState.session), drawItems()] : drawStart()}
  </main>`;

function drawStart() {
  const { lastPaths, locked } = saveState;
  const lastName = lastPaths.save.split(/[/\\]/).at(-1);
  return html`
    <section class="panel start">
      <img src="${APP_ORIGIN}/art/items.svg" alt="">
      <div>
        <h2>Open a save</h2>
        <p class="quiet">Change your character and its items. The file stays as it is until you save.</p>
      </div>
      <button class="primary" @click=${() => chooseFile("save")}>Open save…</button>
      ${locked ? drawLock() : ""}
      ${line.text ? drawLine(line) : ""}
    </section>
    <div>
      ${
        lastName
          ? html`<button class="onward" @click=${() => openLast("save")}>
              <span>Open the last one</span> <span class="quiet" data-i18n-skip>${lastName}</span>
            </button>`
          : ""
      }
      <button class="onward" @click=${() => chooseFile("profile")}>Open profile with the bank…</button>
    </div>`;
}

function drawLock() {
  const submit = ({ target }: SubmitEvent) => {
    const { account } = (target as HTMLFormElement).elements as unknown as {
      account: HTMLInputElement;
    };
    void unlock(account.value);
  };
  return html`<form class="fields" @submit=${submit}>
    <label class="field wide">Save owner's Steam or Epic account ID
      <input name="account" required autocomplete="off" .value=${saveState.locked?.file.steamId ?? ""}>
    </label>
    <button class="primary">Open</button>
  </form>`;
}

/** While the save's own line is busy, the page rests: it would miss the next click. */
const undoLast = () => run(statusLine(), "", async () => undo());

function drawCharacter(session: Session) {
  const [{ character }] = session.drafts;
  const count = countOf(changesIn(session));
  const rename = ({ target }: Event) => {
    const field = target as HTMLInputElement;
    const name = field.value.trim() || character.name;
    field.value = name;
    edit((draft) => ({ ...draft, character: { ...draft.character, name } }));
  };
  const setLevel = (at: number, level: number) => {
    const levels = character.levels.map((track, place) => (place === at ? { ...track, level } : track));
    edit((draft) => ({ ...draft, character: { ...draft.character, levels } }));
  };
  return html`
    <section class="panel character">
      ${
        character.name
          ? html`<label class="name">Name <input maxlength="64" .value=${character.name} @change=${rename}></label>`
          : html`<h2>Profile</h2>`
      }
      ${character.levels.map(({ type, level }, at) =>
        levelField({
          label: type === "Character" ? "Level" : type,
          level,
          highest: HIGHEST[type] ?? HIGHEST_OF_ALL,
          change: (chosen) => setLevel(at, chosen),
        }),
      )}
      <span class="quiet cut" data-i18n-skip>${session.file.name}</span>
      <button class="plain" @click=${() => chooseFile("save")}>Open another…</button>
      <div class="saving">
        <div class="told">
          ${line.text ? drawLine(line) : ""}
          ${!line.text || (count && line.kind === "ok") ? drawChanges(count) : ""}
        </div>
        <button class="plain" ?disabled=${session.drafts.length < 2} @click=${undoLast}>Undo</button>
        <button @click=${saveAs}>Save as…</button>
        <button class=${count ? "primary" : ""} @click=${save}>Save</button>
      </div>
    </section>`;
}

function drawChanges(count: number) {
  if (!count) return html`<p class="line">Nothing changed yet.</p>`;
  const text = count === 1 ? "1 change, not saved yet." : `${count} changes, not saved yet.`;
  // It saves the character that is being played, over whatever stands there.
  return html`<p class="line warning"><span>${text}</span>
    ${game.players.length ? html`<span>Go to the main menu first.</span>` : ""}</p>`;
}
