/** All that the finder knows, read from the page itself, so that it never lists what is not there. */

import { oneLine } from "../../shared/one_line.ts";
import { originalText } from "../language/page_translator.ts";
import { placeOf, routeTo, sectionOf, sectionWith } from "../workspace/navigation.ts";
import { tabOf } from "../workspace/task_page.ts";
import { openPage, workspaceEnabled } from "../workspace/workspace.ts";
import { aliasesOf } from "./aliases.ts";
import type { Findable } from "./score.ts";
import { showElement } from "./show_element.ts";

export interface FinderEntry extends Findable {
  open(): void;
}

const CONTROLS = [
  "button, label, summary, h3, h4, [aria-label]",
  "input[placeholder], textarea[placeholder]",
].join();

/**
 * The pages that these lead to, and the toggles that these belong to, are listed themselves. Items are no features,
 * and there may be many.
 */
const PASSED_OVER = [
  "[data-workspace-tab], [data-open-panel], .workspace-home-grid *, [data-farming-feature]",
  ":has(> .bl4-item-card)",
].join();

/** Inside a control, they say what it is set to or have names of their own. */
const NOT_ITS_NAME = "input, select, textarea, button, output, .quiet, .line";

/** They say nothing without what stands around them. */
const VAGUE = new Set([
  ...["on", "off", "enable", "disable", "apply", "reset", "refresh", "send", "drop", "delete", "remove"],
  ...["copy", "edit", "save", "cancel", "close", "clear", "+ qm", "+qm", "+", "−", "–", "-"],
]);

const LONGEST_TITLE = 120;

const trimmed = (text: string | null | undefined): string => oneLine(text ?? "");

const ownText = (element: Element): string =>
  Array.from(element.childNodes, (node) => {
    if (node instanceof Text) return node.data;
    return node instanceof Element && !node.matches(NOT_ITS_NAME) ? ownText(node) : "";
  }).join("");

const titleOf = (control: Element): string =>
  trimmed(control.ariaLabel) || trimmed(ownText(control)) || trimmed(control.getAttribute("placeholder"));

/** The page may speak another language than the words above. */
const isVague = (control: Element, title: string): boolean =>
  [title, control.ariaLabel ? "" : trimmed(originalText(control))].some((name) =>
    VAGUE.has(name.toLowerCase()),
  );

function pages(): FinderEntry[] {
  const buttons = document.querySelectorAll<HTMLElement>("#workspaceNavigation [data-workspace-tab]");
  return Array.from(buttons, (button) => {
    const { workspaceTab: tab = "", workspaceSection } = button.dataset;
    return {
      title: trimmed(button.textContent),
      hint: trimmed(button.closest("details")?.querySelector("summary")?.textContent),
      tab,
      // What a tab is called is true of none of its pages in particular.
      aliases: (sectionOf(tab, workspaceSection)?.panels ?? [tab]).flatMap(aliasesOf),
      open: () => openPage(tab, workspaceSection),
    };
  });
}

function tabs(): FinderEntry[] {
  return Array.from(document.querySelectorAll<HTMLElement>(".tab-bar [data-tab]"), (button) => {
    const { tab = "" } = button.dataset;
    return {
      title: trimmed(button.textContent).replace(/^★\s*/, "") || tab,
      hint: button.matches("[hidden], .zorv-nav-tab-hidden") ? "Tab (hidden)" : "Tab",
      tab,
      aliases: aliasesOf(tab),
      open: () => button.click(),
    };
  });
}

const shownName = (panel: Element): string => trimmed(panel.querySelector("h2")?.textContent);

function panels(): FinderEntry[] {
  const found: FinderEntry[] = [];
  for (const panel of document.querySelectorAll<HTMLElement>(".tab-panel [data-zorv-panel]:not([hidden])")) {
    const { zorvPanel: name = "", zorvTitle } = panel.dataset;
    const tab = tabOf(panel) ?? "";
    const page = workspaceEnabled ? pageWith(tab, name) : panel.closest(".tab-panel")?.ariaLabel;
    // Under that name the page itself is listed.
    if (workspaceEnabled && page === zorvTitle) continue;
    found.push({
      title: shownName(panel),
      hint: page ?? "",
      tab,
      aliases: aliasesOf(name),
      open: () => showElement(panel),
    });
  }
  return found;
}

function pageWith(tab: string, panel: string): string | undefined {
  const section = sectionWith(tab, panel);
  return routeTo(placeOf(tab, section?.id)).route?.label ?? section?.label;
}

function controls(): FinderEntry[] {
  const found = new Map<string, FinderEntry>();
  for (const place of document.querySelectorAll<HTMLElement>(".tab-panel")) {
    const tab = tabOf(place) ?? "";
    for (const control of place.querySelectorAll<HTMLElement>(CONTROLS)) {
      if (control.matches(PASSED_OVER)) continue;
      const panel = control.closest<HTMLElement>("[data-zorv-panel]");
      const title = titleOf(control);
      const key = `${tab}:${panel?.dataset.zorvPanel ?? ""}:${title.toLowerCase()}`;
      if (panel?.hidden || !title || title.length > LONGEST_TITLE) continue;
      if (isVague(control, title) || found.has(key)) continue;
      found.set(key, {
        title,
        hint: (panel && shownName(panel)) || (place.ariaLabel ?? ""),
        tab,
        aliases: control.dataset.searchAliases?.split("|") ?? [],
        // What is drawn anew with each status may have gone since.
        open: () => showElement(control.isConnected ? control : (panel ?? place)),
      });
    }
  }
  return [...found.values()];
}

export const collectAppFinderEntries = (): FinderEntry[] => [
  ...(workspaceEnabled ? pages() : tabs()),
  ...panels(),
  ...controls(),
];
