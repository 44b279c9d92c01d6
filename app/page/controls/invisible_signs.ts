/**
 * Web pages and chats hide signs in what is copied from them. Nobody sees them in a field, and yet they make another
 * name or code of it. Joiners stay beside other letters than ours: emojis and whole languages need them there.
 */
const INVISIBLE = /[\u00ad\u200b\u200e\u200f\u202a-\u202e\u2060-\u2069\ufeff]|(?<![^\s!-~])[\u200c\u200d]/g;

/** Whoever reads the field hears of it later. What is typed stays as it is. */
function leaveOut({ target, inputType }: Event & { inputType?: string }): void {
  const isText = target instanceof HTMLTextAreaElement || target instanceof HTMLInputElement;
  if (!isText || !/^insertFrom(Paste|Drop)$/.test(inputType ?? "")) return;
  const { value, selectionEnd } = target;
  const visible = value.replace(INVISIBLE, "");
  if (visible === value || selectionEnd === null) return;
  const place = value.slice(0, selectionEnd).replace(INVISIBLE, "").length;
  target.value = visible;
  target.setSelectionRange(place, place);
}

export const wireInvisibleSigns = (): void => window.addEventListener("input", leaveOut, { capture: true });
