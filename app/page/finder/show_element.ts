import { ZorvTranslateUi } from "../language/page_translator.ts";
import { switchTab } from "../tabs.ts";
import { tabOf, unfold } from "../workspace/task_page.ts";
import { openPanel } from "../workspace/workspace.ts";

const FLASH_MS = 1400;

/** Enter and the space bar leave them as they are. */
const FIELD = "select, textarea, input:not([type=checkbox], [type=radio])";

/**
 * Brings one element into view, in either layout, and points it out. Whoever uses a screen reader hears its name and
 * where it is.
 */
export function showElement(element: HTMLElement | null, name: string): void {
  if (!element) return;
  const panel = element.closest<HTMLElement>("[data-zorv-panel]");
  const tab = tabOf(element);
  if (panel) openPanel(panel.dataset.zorvPanel ?? "");
  else if (tab) switchTab(tab);
  unfold(element);

  const shown = firstInSight(element);
  const harmless = fieldOf(element) ?? foldOf(element);
  if (harmless) focusOn(harmless, name);
  else focusBeside(shown, name);
  shown.classList.add("app-finder-flash");
  shown.scrollIntoView({ behavior: "smooth", block: tab ? "start" : "nearest" });
  setTimeout(() => shown.classList.remove("app-finder-flash"), FLASH_MS);
}

/** Itself, or else what it would stand in. */
function firstInSight(element: HTMLElement): HTMLElement {
  let found = element;
  while (!found.checkVisibility() && found.parentElement) found = found.parentElement;
  return found;
}

function fieldOf(element: HTMLElement): HTMLElement | undefined {
  const control = element instanceof HTMLLabelElement ? element.control : element;
  return control?.matches(FIELD) && !control.matches(":disabled") && control.checkVisibility()
    ? control
    : undefined;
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

/**
 * Enter may be held a moment too long, or pressed once more out of habit, and some buttons can't be taken back. Tab
 * goes on to the element.
 */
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
