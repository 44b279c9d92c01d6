import { visibleText } from "./invisible_signs.ts";

const done = new WeakMap<EventTarget, string>();

/**
 * These have been sent, or added to the AFK lobby's lists, or the player has not put them there himself: codes that he
 * pastes next take their place, unless he has gone on there.
 */
export const doneWith = (field: HTMLTextAreaElement, codes = field.value) => void done.set(field, codes);

/** Its code, or the item written out. */
const ITEM = /(^|[\s`])@U|^\s*\d+,[\d, ]+\|/;

/**
 * Two codes that touch are read as one item, which nobody has meant. Whoever pastes the next one has clicked into the field
 * first: the cursor stands at the end of the last one then, or in the middle of it.
 */
function keepApart({ target, clipboardData }: ClipboardEvent): void {
  const isText = target instanceof HTMLTextAreaElement || target instanceof HTMLInputElement;
  if (!isText || target.readOnly || !target.classList.contains("code")) return;
  const { value, selectionStart, selectionEnd } = target;
  const isCode = ITEM.test(visibleText(clipboardData?.getData("text/plain") ?? ""));
  if (!isCode || selectionEnd === null || selectionStart !== selectionEnd) return;
  const end = selectionEnd + value.slice(selectionEnd).search(/\n|$/);
  if (target instanceof HTMLInputElement || "oneItem" in target.dataset || value === done.get(target)) {
    target.select();
  } else if (/\S.*$/.test(value.slice(0, end))) {
    target.setSelectionRange(end, end);
    document.execCommand("insertText", false, "\n");
  }
}

export const wirePastedCodes = (): void => window.addEventListener("paste", keepApart);
