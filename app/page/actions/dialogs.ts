/** Questions that the user answers before a command goes on. */

import { html, render, type TemplateResult } from "lit-html";
import { depthUnderClick } from "../controls/clicks.ts";

interface Question {
  /** Begins the ids of the dialog, its title and its text. */
  name: string;
  title: string;
  /** The text, and a field if there is something to fill in. */
  content: TemplateResult;
  confirm: string;
  /** Enter confirms it, as it can be taken for what the user has just asked for. */
  isLikelyMeant?: boolean;
  /** It can't be taken back. */
  isFinal?: boolean;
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
  // Enter that is still held from the click before is no answer.
  dialog.addEventListener(
    "keydown",
    (event) => event.repeat && event.key === "Enter" && event.preventDefault(),
  );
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

/** Gives the field's text (an empty one without a field), or null unless the user confirms. */
export async function ask({
  name,
  title,
  content,
  confirm,
  isLikelyMeant,
  isFinal,
}: Question): Promise<string | null> {
  // The browser gives the first control the focus: the field, or else "Cancel". That one does not submit, so
  // that Enter in the field confirms. Whoever is typing somewhere has not seen the question yet.
  const isTyping = document.activeElement?.matches("input, textarea");
  const cancel = ({ target }: Event) => (target as Element).closest("dialog")?.close();
  const dialog = await openDialog(
    `${name}Dialog`,
    name,
    html`
      <h2 id="${name}Title">${title}</h2>
      ${content}
      <div class="row end">
        <button type="button" @click=${cancel}>Cancel</button>
        <button class="primary ${isFinal ? "danger" : ""}" value="confirmed" ?autofocus=${isLikelyMeant && !isTyping}>${confirm}</button>
      </div>`,
  );
  const field = dialog.querySelector("input");
  const text = field?.value ?? "";
  if (field) field.value = "";
  return dialog.returnValue === "confirmed" ? text : null;
}

const PASSWORD_TEXTS = {
  bulk_loot: {
    title: "Unlock more than 70 items",
    label:
      "Enter the password once to unlock this installation, including deliveries over 70 items and guest backpack actions.",
    confirm: "Authorize delivery",
  },
  backpack: {
    title: "Unlock guest backpack action",
    label:
      "Enter the password once to unlock this installation, including guest backpack actions and deliveries over 70 items.",
    confirm: "Apply to selected player",
  },
};

/** An empty text is an answer too; null says that the user cancelled. */
export function requestBackpackPassword(kind = "backpack"): Promise<string | null> {
  const { title, label, confirm } = PASSWORD_TEXTS[kind === "bulk_loot" ? kind : "backpack"];
  const content = html`
    <label id="backpackPasswordText" for="backpackPasswordField">${label}</label>
    <input id="backpackPasswordField" type="password" autocomplete="off" aria-label="Action password">`;
  return ask({ name: "backpackPassword", title, content, confirm });
}

/** One at a time: while a delivery waits for its answer, another one is refused. The rest comes below the question. */
export async function requestSavedDeliveryConfirmation(
  question: string,
  note = "",
  items?: Element,
): Promise<boolean> {
  if (document.getElementById("savedDeliveryConfirmDialog")) return false;
  const answer = await ask({
    name: "savedDeliveryConfirm",
    title: "Confirm saved item delivery",
    content: html`<div id="savedDeliveryConfirmText" class="stack">
      <p>${question}</p>
      ${note && html`<p>${note}</p>`}
      ${items}
    </div>`,
    confirm: "Send items",
  });
  return answer !== null;
}

/** Asks before something, most often one that can't be taken back. `more` comes below the question. */
export async function confirmFirst(
  title: string,
  question: string,
  confirm: string,
  more?: Element,
  isFinal = true,
): Promise<boolean> {
  const paragraphs = question.split("\n\n").map((text) => html`<p>${text}</p>`);
  const content = html`<div id="confirmText" class="stack">${paragraphs}${more}</div>`;
  return (await ask({ name: "confirm", title, content, confirm, isFinal })) !== null;
}
