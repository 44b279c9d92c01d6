/**
 * Web pages and chats hide signs in what is copied from them. Nobody sees them in a field, and yet they make another
 * name or code of it. Joiners stay beside other letters than ours: emojis and whole languages need them there.
 */
const INVISIBLE = /[\u00ad\u200b\u200e\u200f\u202a-\u202e\u2060-\u2069\ufeff]|(?<![^\s!-~])[\u200c\u200d]/g;

export const visibleText = (text: string): string => text.replace(INVISIBLE, "");

/**
 * What is typed stays as it is. Taken out of the field later, they would have counted for its length, and Ctrl+Z would
 * bring back what never stood there.
 */
function leaveOut(event: InputEvent): void {
  const { target, inputType, data } = event;
  const isText = target instanceof HTMLTextAreaElement || target instanceof HTMLInputElement;
  if (!isText || !data || !/^insertFrom(Paste|Drop)$/.test(inputType)) return;
  const visible = visibleText(data);
  // A field for numbers takes none of them, and has no selection.
  if (visible === data || target.selectionEnd === null || "keepsSigns" in target.dataset) return;
  event.preventDefault();
  const after = target.value.length - target.selectionEnd;
  // "insertText" would take minutes for a long list.
  document.execCommand("insertHTML", false, new Option(visible).innerHTML);
  // It stops before a line's end that comes last.
  const place = target.value.length - after;
  target.setSelectionRange(place, place);
  // Some fields wait for a paste, and to the browser this was none.
  target.dispatchEvent(new InputEvent("input", { bubbles: true, inputType }));
}

export const wireInvisibleSigns = (): void => window.addEventListener("beforeinput", leaveOut);
