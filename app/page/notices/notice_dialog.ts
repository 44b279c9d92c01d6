import { html, nothing } from "lit-html";
import { openDialog } from "../actions/dialogs.ts";

interface NoticeAction {
  /** Ends the button's id. */
  id: string;
  text: string;
  /** Runs once the notice is closed. */
  press(): unknown;
}

interface NoticeDialog {
  /** Begins the ids of the dialog and of all in it. */
  name: string;
  title: string;
  /** What there is to know, a paragraph each. */
  texts: readonly string[];
  /** The first one is what most players want. */
  actions: readonly NoticeAction[];
}

/** For what is no longer so. */
export const closeNotice = (name: string): void =>
  document.querySelector<HTMLDialogElement>(`#${name}Modal`)?.close();

/** Settles once it is closed, whatever comes of the player's choice. */
export async function showNotice({ name, title, texts, actions }: NoticeDialog): Promise<void> {
  const [first] = actions;
  const dialog = await openDialog(
    `${name}Modal`,
    name,
    html`
      <h2 id="${name}Title">${title}</h2>
      <div id="${name}Text" class="stack">
        ${texts.map((text, at) => html`<p id=${at ? nothing : `${name}Message`}>${text}</p>`)}
      </div>
      <div class="row end notice-actions">
        <button id="${name}DismissBtn">Not Now</button>
        ${actions.toReversed().map(
          (action) => html`<button id="${name}${action.id}Btn" class=${action === first ? "primary" : ""}
              value=${action.id}>${action.text}</button>`,
        )}
      </div>`,
  );
  void actions.find(({ id }) => id === dialog.returnValue)?.press();
}
