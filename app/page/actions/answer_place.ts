/** Where an answer stands: below the rows of controls in which the player has clicked. */

/** Controls that stand side by side. A player's choice takes a line of its own, in which no answer fits. */
const GROUPS = ":is(.actions, .tasks, .shows, .row, .fields):not(.workspace-inline-target)";

const ANSWER = "answer";

/** Where the player arranges panels, many of them share the window: each has one line for all answers, at its foot. */
const ARRANGED = "body:not(.zorv-workspace) [data-zorv-layout-tab] [data-zorv-panel]";

/** So do panels whose parts come from elsewhere, with lines of their own. */
const FOOTED = '[data-answers="foot"]';

/** Rows that say what their control does have the answer in the place of these words. */
const TASK = ".zorv-workspace :is(.tasks, .shows) > li";

/**
 * Every control that `selector` finds has its line before it is clicked: an answer that made its own room would push
 * other buttons under the pointer.
 */
export function keepRoomForAnswers(selector: string): void {
  // By itself, an id is found at once; "within a panel" has the browser search the whole page for each.
  for (const control of document.querySelectorAll(selector)) {
    if (control.closest(".panel")) lineBeside(control);
  }
}

/** Right below the controls that stand together there. */
export function lineBeside(control: Element): HTMLElement {
  const footed = control.closest(FOOTED);
  if (footed) return footOf(footed);
  const ready = control.closest("[data-answers]")?.querySelector<HTMLElement>(`.${ANSWER}`);
  if (ready) return ready;
  const task = control.closest(TASK);
  if (task)
    return task.querySelector<HTMLElement>(`:scope > .${ANSWER}`) ?? newLine((line) => task.prepend(line));
  const arranged = control.closest(ARRANGED);
  if (arranged) return footOf(arranged);
  const last = lastOfBlock(
    outermostGroup(control) ?? itemWith(control, control.closest(".panel, details, .stack")),
  );
  const next = last.nextElementSibling;
  if (next instanceof HTMLElement && next.matches(`.${ANSWER}`)) return next;
  return newLine((line) => last.after(line));
}

function footOf(panel: Element): HTMLElement {
  const ready = panel.querySelector<HTMLElement>(":scope > .at-foot");
  if (ready) return ready;
  const line = newLine((line) => panel.append(line));
  line.classList.add("at-foot");
  return line;
}

function newLine(put: (line: HTMLElement) => void): HTMLElement {
  const line = document.createElement("p");
  line.className = `line ${ANSWER}`;
  line.role = "status";
  put(line);
  return line;
}

/** Two groups that follow each other share a line: more of them, and it would be far from the first. */
function lastOfBlock(item: Element): Element {
  let before = 0;
  for (let at = item.previousElementSibling; at?.matches(GROUPS); at = at.previousElementSibling) before++;
  const next = item.nextElementSibling;
  return before % 2 === 0 && next?.matches(GROUPS) ? next : item;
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
