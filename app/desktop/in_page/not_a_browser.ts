/** What a browser does by itself and a window of the application must not do. */

/*
 * Keys pressed with Ctrl or Cmd. They are numbers, as the browser itself goes by them: what a key is called there
 * depends on the keyboard's language.
 */

/** "+", "-" and "0", each with its twin on the number pad. Text size and spacing have settings of their own. */
const ZOOM_KEYS = [187, 107, 189, 109, 48, 96];
/** "N", "T", "J", "O" and "U" open ordinary windows of the browser, on the application's own data. */
const WINDOW_KEYS = [78, 84, 74, 79, 85];
/** "S" saves the page itself as a file, which is never what the user meant. */
const SAVE_KEY = 83;

const REFUSED_KEYS = new Set([...ZOOM_KEYS, ...WINDOW_KEYS, SAVE_KEY]);

/** Opens the browser's help, with or without other keys. */
const F1 = 112;
/** Opens the browser's history, but only with Ctrl: Cmd hides the application. */
const H = 72;
/** Opens the browser's settings, but only with Shift: without it, Ctrl deletes a word. */
const DELETE = 46;

function isBrowserKey({ keyCode, ctrlKey, metaKey, altKey, shiftKey }: KeyboardEvent): boolean {
  if (keyCode === F1) return true;
  // Alt makes another character of it.
  if (altKey || !(ctrlKey || metaKey)) return false;
  return REFUSED_KEYS.has(keyCode) || (ctrlKey && keyCode === H) || (shiftKey && keyCode === DELETE);
}

/** Whoever listens in the top frame alone misses the keys that go to another one. */
export function refuseBrowserKeys(): void {
  addEventListener("wheel", (event) => event.ctrlKey && event.preventDefault(), {
    capture: true,
    passive: false,
  });
  addEventListener("keydown", (event) => isBrowserKey(event) && event.preventDefault(), true);
}

/** Text comes into any field in which one can type. An address without text would open there as well. */
const isTextForField = ({ target, dataTransfer }: DragEvent): boolean =>
  target instanceof Element &&
  target.matches(":read-write") &&
  dataTransfer?.types.includes("text/plain") === true &&
  !dataTransfer.types.includes("Files");

/** A file dropped beside the place that wants it would open in a window of the browser. */
export function refuseStrayDrops(): void {
  for (const name of ["dragover", "drop"] as const) {
    addEventListener(name, (event) => {
      if (event.defaultPrevented || isTextForField(event)) return;
      event.preventDefault();
      if (event.dataTransfer) event.dataTransfer.dropEffect = "none";
    });
  }
}
