/** Questions that the user answers before a command goes on. */

import { html, render, type TemplateResult } from "lit-html";
import { depthUnderClick } from "../controls/unmeant_clicks.ts";
import type { Payload } from "../game/bridge_action.ts";

export interface Question {
  title: string;
  /** Whom or what it hits; an empty line begins a new paragraph. */
  text: string;
  /** Comes below the text. */
  more?: Element | TemplateResult | undefined;
  /** What the button that goes on says. */
  confirm: string;
  /** False for what can be taken back, or does no harm. */
  isFinal?: boolean;
  /** Enter confirms it, as it can be taken for what the user has just asked for. */
  isLikelyMeant?: boolean;
  /** Something to fill in; an empty text is an answer too. */
  field?: {
    type: "text" | "password" | "number";
    label: string;
    /** What the answer adds to the command. */
    adds: (answer: string) => Payload;
  };
  /** Begins the ids of the dialog and of its parts. */
  name?: string;
}

/**
 * Shows a form in the middle of the window, whatever was clicked, and over all that moves; settles with the dialog once
 * it is closed. What goes on never comes under the pointer: whoever goes on clicking has not answered.
 */
export function openDialog(id: string, name: string, content: TemplateResult): Promise<HTMLDialogElement> {
  const dialog = document.createElement("dialog");
  dialog.id = id;
  dialog.setAttribute("aria-labelledby", `${name}Title`);
  dialog.setAttribute("aria-describedby", `${name}Text`);
  render(html`<form method="dialog">${content}</form>`, dialog);
  document.body.append(dialog);
  dialog.showModal();
  const confirming = dialog.querySelector(".primary");
  if (confirming) dialog.style.translate = `0 ${-depthUnderClick(confirming)}px`;
  return new Promise((resolve) => {
    dialog.addEventListener("close", () => {
      dialog.remove();
      resolve(dialog);
    });
  });
}

/** What he is being asked. After the game's silence, several clicks on the same button would ask as often. */
const open = new Set<string>();

/** Gives what the answer adds to the command, which is nothing without a field; undefined unless the user confirms. */
export async function askPlayer({
  title,
  text,
  more,
  confirm,
  isFinal = true,
  isLikelyMeant,
  field,
  name = "confirm",
}: Question): Promise<Payload | undefined> {
  const asked = [title, text].join("\n");
  // What he types is for one command alone.
  if (!field && open.has(asked)) return undefined;
  open.add(asked);
  // The browser gives the first control the focus: the field, or else "Cancel". That one does not submit, so
  // that Enter in the field confirms. Whoever is typing somewhere has not seen the question yet.
  const isTyping = document.activeElement?.matches("input, textarea");
  const cancel = ({ target }: Event) => (target as Element).closest("dialog")?.close();
  const dialog = await openDialog(
    `${name}Dialog`,
    name,
    html`
      <h2 id="${name}Title">${title}</h2>
      <div id="${name}Text" class="stack">
        ${text.split("\n\n").map((paragraph) => html`<p>${paragraph}</p>`)}
        ${more}
      </div>
      ${field && html`<input id="${name}Field" type=${field.type} autocomplete="off" aria-label=${field.label}>`}
      <div class="row end">
        <button type="button" @click=${cancel}>Cancel</button>
        <button class="primary ${isFinal ? "danger" : ""}" value="confirmed" ?autofocus=${isLikelyMeant && !isTyping}>${confirm}</button>
      </div>`,
  ).finally(() => open.delete(asked));
  const input = dialog.querySelector<HTMLInputElement>(`#${name}Field`);
  const answer = input?.value ?? "";
  // No password stays behind.
  if (input) input.value = "";
  return dialog.returnValue === "confirmed" ? (field?.adds(answer) ?? {}) : undefined;
}
