/** Where an answer stands: below the line of controls in which the player has clicked. */

/** Controls that stand side by side. A player's choice takes a line of its own, in which no answer fits. */
const GROUPS = ":is(.actions, .row, .fields):not(.workspace-inline-target)";

const ANSWER = "answer";

/** Right below the controls that stand on one line with it. */
export function lineBeside(control: Element): HTMLElement {
  const ready = control.closest("[data-answers]")?.querySelector<HTMLElement>(`.${ANSWER}`);
  if (ready) return ready;
  const group = outermostGroup(control);
  let last = itemWith(control, group ?? control.closest(".panel, details, .stack"));
  if (group) {
    const { bottom } = last.getBoundingClientRect();
    const isOnTheSameLine = (next: Element | null): next is Element =>
      next !== null && !next.matches(`.${ANSWER}`) && next.getBoundingClientRect().top < bottom;
    while (isOnTheSameLine(last.nextElementSibling)) last = last.nextElementSibling;
  }
  const next = last.nextElementSibling ?? group?.nextElementSibling;
  if (next instanceof HTMLElement && next.matches(`.${ANSWER}`)) return next;
  const line = document.createElement("p");
  line.className = `line ${ANSWER}`;
  line.role = "status";
  last.after(line);
  return line;
}

function outermostGroup(control: Element): Element | undefined {
  let found: Element | undefined;
  for (let at = control.parentElement; at && !at.matches(".panel"); at = at.parentElement) {
    if (at.matches(GROUPS)) found = at;
  }
  return found;
}

/** What the place consists of: the one that holds the control. */
function itemWith(control: Element, place: Element | null): Element {
  let item = control;
  while (item.parentElement && item.parentElement !== place) item = item.parentElement;
  return item;
}
