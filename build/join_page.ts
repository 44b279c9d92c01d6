import { readdir, readFile } from "node:fs/promises";
import { basename, join } from "node:path";
import { type PanelLayout, type TabLayout, tabs } from "../app/page/layout.ts";
import { version } from "../package.json";

const PAGE = "app/page/renderer.html";

const escape = (text: string): string =>
  text.replace(/[&<>"]/g, (character) => `&#${character.charCodeAt(0)};`);

/** The files of the page's core and of every feature's page folder. */
async function pageFiles(extension: string): Promise<string[]> {
  const features = (await readdir("app/features")).map((feature) => join("app/features", feature, "page"));
  const lists = await Promise.all(
    ["app/page", ...features].map(async (folder) =>
      (await readdir(folder, { recursive: true }).catch(() => [])).map((file) => join(folder, file)),
    ),
  );
  return lists
    .flat()
    .filter((file) => file.endsWith(extension))
    .sort();
}

/** Every feature's styles; the page's own come first. */
export async function pageStyles(): Promise<string[]> {
  const main = join("app", "page", "styles.css");
  return [main, ...(await pageFiles(".css")).filter((file) => file !== main)];
}

/** One static page: the frame, its tabs and panels, and what the features put into them. */
export async function joinPage(): Promise<string> {
  const fragments = new Map<string, string>();
  for (const file of await pageFiles(".html")) {
    if (file !== join(PAGE)) fragments.set(basename(file, ".html"), await readFile(file, "utf8"));
  }
  const take = (name: string): string | undefined => {
    const fragment = fragments.get(name);
    fragments.delete(name);
    return fragment;
  };

  const panelMarkup = ({ id, title, span, grows }: PanelLayout): string => {
    const content = take(id.replaceAll("-", "_"));
    return `<section class="panel" data-zorv-panel="${id}" data-zorv-span="${span}" data-zorv-title="${escape(title)}"${
      grows ? ' data-zorv-resize="1"' : ""
    }${content ? "" : " hidden"}><h2>${escape(title)}</h2>${content ?? ""}</section>`;
  };
  const kinds: Record<TabLayout["kind"], (id: string) => string> = {
    dock: (id) => `class="tab-panel" data-zorv-layout-tab="${id}"`,
    shell: (id) => `class="tab-panel zorv-fixed-tab" data-zorv-fixed-layout="${id}"`,
    plain: () => 'class="tab-panel fixed-page-tab"',
  };
  const joined = tabs.map(({ id, label, kind, hidden, panels }) => {
    const content = panels.map(panelMarkup).join("\n");
    const isEmpty = !/<section [^>]*(?<! hidden)>/.test(content);
    return {
      button: `<button data-tab="${id}"${hidden || isEmpty ? " hidden" : ""}>${escape(label)}</button>`,
      section: `<section id="tab-${id}" ${kinds[kind](id)} aria-label="${escape(label)}">${content}</section>`,
    };
  });
  const parts: Record<string, string> = {
    version,
    tab_bar: joined.map(({ button }) => button).join("\n"),
    tabs: joined.map(({ section }) => section).join("\n"),
  };

  const page = (await readFile(PAGE, "utf8")).replace(/<!-- (\w+) -->/g, (_, name: string) => {
    const part = parts[name] ?? take(name);
    if (part === undefined) throw new Error(`${PAGE}: there is no fragment "${name}"`);
    return part;
  });
  const [lost] = fragments.keys();
  if (lost) throw new Error(`The fragment "${lost}.html" is no panel of layout.ts, and ${PAGE} lacks it`);
  return page;
}
