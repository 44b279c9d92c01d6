import assert from "node:assert/strict";
import { existsSync, readFileSync } from "node:fs";
import { readFile } from "node:fs/promises";
import { basename } from "node:path";
import { test } from "node:test";
import { joinPage, pageFiles } from "../../../build/join_page.ts";
import { PRODUCT_NAME } from "../../host/launch/product_identity.ts";
import { declaredElements } from "../../page/elements.ts";
import { bringLateFeatures } from "../../page/late_feature.ts";
import { groups, isShownIn, sections, takeLayout } from "../../page/workspace/routes.ts";
import { layout } from "./layout.ts";
import "./sequence.ts";

test("the joined page holds every element that its features name, once", async () => {
  await bringLateFeatures();
  const page = await joinPage();
  const tags = new Map<string, string[]>();
  for (const [, tag = "", id = ""] of page.matchAll(/<(\w+)\b[^>]*? id="([^"]+)"/g)) {
    tags.set(id, [...(tags.get(id) ?? []), tag]);
  }
  const twice = [...tags].filter(([, found]) => found.length > 1).map(([id]) => id);
  assert.deepEqual(twice, []);
  const missing = declaredElements.filter(({ id, tag }) => !tag.split("|").includes(tags.get(id)?.[0] ?? ""));
  assert.deepEqual(missing, []);
  assert.ok(declaredElements.length > 0);

  const named = [...page.matchAll(/ (?:for|aria-labelledby|aria-describedby)="([^"]+)"/g)];
  const nowhere = named.flatMap(([, ids = ""]) => ids.split(" ")).filter((id) => !tags.has(id));
  assert.deepEqual(nowhere, []);
});

test("the page has the title by which Windows finds its window, to bring it forward", async () => {
  assert.equal(/<title>(.*)<\/title>/.exec(await joinPage())?.[1], PRODUCT_NAME);
});

test("whatever the classic layout has elsewhere is there, and goes to one place", async () => {
  const page = await joinPage();
  const inPage = page.slice(page.indexOf('<main class="tab-shell">'));
  const named = [...inPage.matchAll(/ data-block="([^"]+)"/g)].map(([, name]) => name);
  const held = [...inPage.matchAll(/ data-holds="([^"]+)"/g)].flatMap(([, names = ""]) => names.split(" "));
  assert.deepEqual(held.sort(), named.sort());
});

/** They stand on many pages. */
const beside = ["boost-scope"];

/** Where a fragment and those within it are: a feature's name, or a folder of the core. */
async function fragmentFolders(): Promise<(fragment: string) => string[]> {
  const fragments = new Map<string, { folder: string; markup: string }>();
  for (const file of await pageFiles(".html")) {
    const [, folder = ""] = /^app\/(?:features\/)?(page\/\w+|\w+)/.exec(file) ?? [];
    fragments.set(basename(file, ".html"), { folder, markup: await readFile(file, "utf8") });
  }
  return function foldersOf(name): string[] {
    const found = fragments.get(name);
    if (!found) return [];
    const within = Array.from(found.markup.matchAll(/<!-- (\w+) -->/g), ([, inner = ""]) => foldersOf(inner));
    return [found.folder, ...within.flat()];
  };
}

test("HOUSE.md says in which folders each page of the sidebar is made", async () => {
  takeLayout(layout);
  const foldersOf = await fragmentFolders();
  const house = (await readFile("HOUSE.md", "utf8")).replace(/ +/g, " ");
  const rows = groups
    .flatMap(({ routes }) => routes)
    .map(({ label, tab, section }) => {
      const page = sections[tab]?.find(({ id }) => id === section);
      const panels = layout.tabs.find(({ id }) => id === tab)?.panels ?? [];
      const own = panels.filter(
        ({ id, only }) => only !== "classic" && !beside.includes(id) && (!page || isShownIn(page, id)),
      );
      const folders = new Set(own.flatMap(({ id }) => foldersOf(id.replaceAll("-", "_"))));
      return `| ${label} | ${[...folders].map((folder) => `\`${folder}\``).join(", ")} |`;
    });
  const missing = rows.filter((row) => !house.includes(row));
  assert.deepEqual(missing, []);
});

/** What the page's files have of this form. */
async function namedInPage(form: RegExp): Promise<string[]> {
  const files = (await Promise.all([".css", ".html", ".ts"].map(pageFiles))).flat();
  const texts = await Promise.all(files.map((file) => readFile(file, "utf8")));
  return [...new Set(texts.flatMap((text) => text.match(form) ?? []))];
}

test("every drawing that the page names is there", async () => {
  const named = await namedInPage(/\/art\/[\w/-]+\.svg/g);
  const missing = named.filter((drawing) => !existsSync(`app/page${drawing}`));
  assert.deepEqual(missing, []);
  assert.ok(named.length > 0);
});

test("a drawing's view has an address of its own: the browser shows the last one wherever that address stands", async () => {
  const views = await namedInPage(/\/art\/[\w/-]+\.svg[?\w]*#\w+/g);
  const wrong = views.filter((address) => {
    const [, drawing, view] = /^(.+)\?(\w+)#\2$/.exec(address) ?? [];
    return !drawing || !readFileSync(`app/page${drawing}`, "utf8").includes(`<view id="${view}"`);
  });
  assert.deepEqual(wrong, []);
  assert.ok(views.length > 0);
});
