import { readdir, readFile } from "node:fs/promises";
import { basename, join } from "node:path";
import { layout } from "../app/entries/page/layout.ts";
import type { PanelLayout, TabLayout } from "../app/page/page_layout.ts";
import { version } from "../package.json";

const PAGE = "app/entries/page/renderer.html";
const STYLES = "app/page/styles.css";
const LOOK = "app/page/look/";

/** The files of the page's core and of every feature's page folder, as an import names them. */
export async function pageFiles(extension: string): Promise<string[]> {
  const features = (await readdir("app/features")).map((feature) => join("app/features", feature, "page"));
  const lists = await Promise.all(
    ["app/page", ...features].map(async (folder) =>
      (await readdir(folder, { recursive: true }).catch(() => [])).map((file) => join(folder, file)),
    ),
  );
  return lists
    .flat()
    .map((file) => file.replaceAll("\\", "/"))
    .filter((file) => file.endsWith(extension))
    .sort();
}

/** Every feature's styles; the page's own come first, which name those of the look in their order. */
export async function pageStyles(): Promise<string[]> {
  const others = (await pageFiles(".css")).filter((file) => file !== STYLES && !file.startsWith(LOOK));
  return [STYLES, ...others];
}

const escapeMarkup = (text: string): string =>
  text.replace(/[&<>"]/g, (character) => `&#${character.charCodeAt(0)};`);

/** An attribute that is true stands without a value; one that is false is left out. */
function element(
  tag: string,
  attributes: Record<string, string | number | boolean>,
  content: string,
  more = "",
) {
  const written = Object.entries(attributes)
    .filter(([, value]) => value !== false)
    .map(([name, value]) => (value === true ? ` ${name}` : ` ${name}="${escapeMarkup(String(value))}"`));
  return `<${tag}${written.join("")}${more}>${content}</${tag}>`;
}

const tabMarks: Record<TabLayout["kind"], (tab: string) => Record<string, string>> = {
  dock: (tab) => ({ class: "tab-panel", "data-zorv-layout-tab": tab }),
  shell: (tab) => ({ class: "tab-panel zorv-fixed-tab", "data-zorv-fixed-layout": tab }),
  plain: () => ({ class: "tab-panel fixed-page-tab" }),
};

/** One static page: the frame, its tabs and panels, and what the features put into them. */
export async function joinPage(): Promise<string> {
  const fragments = new Map<string, string>();
  for (const file of await pageFiles(".html")) {
    const name = basename(file, ".html");
    if (fragments.has(name)) throw new Error(`Two fragments are called "${name}.html"`);
    fragments.set(name, await readFile(file, "utf8"));
  }
  const take = (name: string): string | undefined => {
    const fragment = fragments.get(name);
    fragments.delete(name);
    return fragment;
  };

  const buttons: string[] = [];
  const sections: string[] = [];
  for (const [index, tab] of layout.tabs.entries()) {
    const panels = tab.panels.map((panel) => ({ ...panel, content: take(panel.id.replaceAll("-", "_")) }));
    const isFirst = index === 0;
    const isHidden = tab.hidden || !panels.some(({ content }) => content);
    buttons.push(
      element(
        "button",
        {
          "data-tab": tab.id,
          class: isFirst && "active",
          "aria-current": isFirst && "page",
          hidden: isHidden,
        },
        escapeMarkup(tab.label),
      ),
    );
    const marks = tabMarks[tab.kind](tab.id);
    sections.push(
      element(
        "section",
        {
          id: `tab-${tab.id}`,
          ...marks,
          ...(isFirst && { class: `${marks.class} active` }),
          "aria-label": tab.label,
          "data-search-aliases": tab.searchAliases ?? false,
        },
        [take(tab.id.replaceAll("-", "_")) ?? "", ...panels.map(panelMarkup)].join("\n"),
      ),
    );
  }

  const parts: Record<string, string> = { version, tab_bar: buttons.join("\n"), tabs: sections.join("\n") };
  const fill = (markup: string): string =>
    markup.replace(/<!-- (\w+) -->/g, (_, name: string) => {
      const part = parts[name] ?? take(name);
      if (part === undefined) throw new Error(`The page wants a fragment "${name}.html", which is nowhere`);
      return fill(part);
    });
  const page = fill(await readFile(PAGE, "utf8"));
  const [lost] = fragments.keys();
  if (lost) throw new Error(`"${lost}.html" is no panel of layout.ts, and no other markup wants it`);
  // Most stand on pages that nobody sees yet: the first one would wait for them.
  return page.replaceAll("<img ", '<img loading="lazy" ');
}

/** A fragment that is a section is the panel itself, and says more about it. */
const OWN_SECTION = /^<section\b([^>]*)>(.*)<\/section>\s*$/s;

function panelMarkup({ content = "", ...panel }: PanelLayout & { content: string | undefined }) {
  const [, more = "", inner = content] = OWN_SECTION.exec(content) ?? [];
  return element(
    "section",
    {
      class: "panel",
      "data-zorv-panel": panel.id,
      "data-zorv-span": panel.span,
      "data-zorv-title": panel.title,
      "data-zorv-resize": panel.grows && "1",
      "data-only": panel.only ?? false,
      hidden: !content,
    },
    `<h2>${escapeMarkup(panel.title)}</h2>${inner}`,
    more,
  );
}
