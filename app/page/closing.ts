/** Of what would be lost with the window, the browser asks the user before it closes. */

const ask = (event: Event): void => event.preventDefault();

/** As long as nothing would be lost, a page that has stopped answering can be closed at once. */
export function askBeforeClosing(isNeeded: boolean): void {
  if (isNeeded) window.addEventListener("beforeunload", ask);
  else window.removeEventListener("beforeunload", ask);
}

/** The page comes back at once, and finds there what it needs. */
export function reloadPage(): void {
  askBeforeClosing(false);
  location.reload();
}
