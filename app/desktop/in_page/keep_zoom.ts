const ZOOM_KEYS = new Set(["+", "-", "=", "_", "0"]);

/** The page is laid out for its own size; text size and spacing have settings of their own. */
export function keepZoom(): void {
  const stop = (event: Event) => event.preventDefault();
  addEventListener("wheel", (event) => event.ctrlKey && stop(event), { capture: true, passive: false });
  addEventListener(
    "keydown",
    (event) => (event.ctrlKey || event.metaKey) && ZOOM_KEYS.has(event.key) && stop(event),
    true,
  );
}
