/**
 * With Ctrl or Cmd. Numbers, as the browser itself goes by them: what a key is called there depends on the
 * keyboard's language.
 */
const REFUSED_KEYS = new Set([
  // Zoom: "+", "-" and "0", each with its twin on the number pad. Text size and spacing have settings of their own.
  ...[187, 107, 189, 109, 48, 96],
  // "N" and "T" open ordinary windows and tabs of the browser, on the application's own data.
  ...[78, 84],
]);

/** The window is no browser's. Whoever listens in the top frame alone misses the keys that go to another one. */
export function refuseBrowserKeys(): void {
  addEventListener("wheel", (event) => event.ctrlKey && event.preventDefault(), {
    capture: true,
    passive: false,
  });
  addEventListener(
    "keydown",
    (event) => {
      // Alt makes another character of it.
      const chosen = (event.ctrlKey || event.metaKey) && !event.altKey;
      if (chosen && REFUSED_KEYS.has(event.keyCode)) event.preventDefault();
    },
    true,
  );
}
