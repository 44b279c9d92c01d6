import { ZorvTranslateUi } from "../language/page_translator.ts";
import { reveal } from "../reveal.ts";

const ENDS = ["animationend", "animationcancel"] as const;

const CONTROLS = "button, select, textarea, input";

/** What destroys, drops, kills or kicks: Enter may be pressed once more out of habit. */
const DANGERS =
  ".danger, [data-action^=chaos_], [data-action^=drop_], [data-action=devperk_3], #mobileGatewayNewCodeBtn";

/** Shows one element. Whoever uses a screen reader hears its name and where it is. */
export function pointOut(element: HTMLElement | null, name: string): void {
  if (!element) return;
  const shown = reveal(element);
  const harmless = controlOf(element) ?? foldOf(element);
  if (harmless) focusOn(harmless, name);
  else focusBeside(shown, name);
  flash(shown);
}

/** It counts from where the player can see it: beside a game, a page may take seconds to be drawn. */
function flash(element: HTMLElement): void {
  element.classList.add("app-finder-flash");
  const end = ({ target }: Event): void => {
    if (target !== element) return;
    element.classList.remove("app-finder-flash");
    for (const name of ENDS) element.removeEventListener(name, end);
  };
  for (const name of ENDS) element.addEventListener(name, end);
}

function controlOf(element: HTMLElement): HTMLElement | undefined {
  // A gameplay toggle has two buttons.
  const toggle = element.querySelector<HTMLElement>(":scope > [data-farming-feature]:enabled");
  const control = element instanceof HTMLLabelElement ? element.control : (toggle ?? element);
  if (!control?.matches(CONTROLS) || control.matches(`:disabled, ${DANGERS}`)) return undefined;
  return control.checkVisibility() ? control : undefined;
}

/** The fold of a title: that one would close it again. */
function foldOf(element: HTMLElement): HTMLElement | undefined {
  const fold = element.matches("summary") ? element.parentElement : null;
  if (fold) fold.tabIndex = -1;
  return fold ?? undefined;
}

function focusOn(element: HTMLElement, name: string): void {
  element.setAttribute("aria-description", name);
  element.addEventListener("blur", () => element.removeAttribute("aria-description"), { once: true });
  element.focus({ preventScroll: true });
}

/** Tab goes on to the element. */
function focusBeside(element: HTMLElement, name: string): void {
  const marker = document.createElement("span");
  marker.className = "app-finder-marker";
  marker.tabIndex = -1;
  marker.role = "note";
  marker.dataset.i18nSkip = "";
  marker.ariaLabel = `${name}. ${ZorvTranslateUi.text("Press Tab to reach it.")}`;
  // It would scroll the element away.
  marker.addEventListener("keydown", (event) => event.key === " " && event.preventDefault());
  marker.addEventListener("blur", () => marker.remove());
  element.before(marker);
  marker.focus({ preventScroll: true });
}
