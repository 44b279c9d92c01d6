import { switchTab } from "../tabs.ts";
import { tabOf, unfold } from "../workspace/task_page.ts";
import { openPanel } from "../workspace/workspace.ts";

const FLASH_MS = 1400;

/** Brings one element of any tab into view, in either layout, and points it out. */
export function showElement(element: HTMLElement): void {
  const panel = element.closest<HTMLElement>("[data-zorv-panel]");
  if (panel) openPanel(panel.dataset.zorvPanel ?? "");
  else switchTab(tabOf(element) ?? "");
  unfold(element);

  const target = focusTarget(element);
  // Makes focusable what is not.
  if (target.tabIndex < 0) target.tabIndex = -1;
  target.focus({ preventScroll: true });
  element.classList.add("app-finder-flash");
  element.scrollIntoView({ behavior: "smooth", block: "start" });
  setTimeout(() => element.classList.remove("app-finder-flash"), FLASH_MS);
}

/** Where the keyboard goes on. */
function focusTarget(element: HTMLElement): HTMLElement {
  const control = controlOf(element);
  if (control.checkVisibility() && !control.matches(":disabled")) return control;
  return element.closest("label") ?? element.parentElement ?? element;
}

function controlOf(element: HTMLElement): HTMLElement {
  if (element instanceof HTMLLabelElement) return element.control ?? element;
  // The buttons of one choice share a name.
  if (element.matches("fieldset, [role=group]")) return element.querySelector("button:enabled") ?? element;
  return element;
}
