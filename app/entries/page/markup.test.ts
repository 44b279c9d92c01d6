import assert from "node:assert/strict";
import { existsSync } from "node:fs";
import { readFile } from "node:fs/promises";
import { test } from "node:test";
import { joinPage, pageFiles } from "../../../build/join_page.ts";
import { declaredElements } from "../../page/elements.ts";
import { bringLateFeatures } from "../../page/late_feature.ts";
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
  const missing = declaredElements.filter(({ id, tag }) => tags.get(id)?.[0] !== tag);
  assert.deepEqual(missing, []);
  assert.ok(declaredElements.length > 0);

  const named = [...page.matchAll(/ (?:for|aria-labelledby|aria-describedby)="([^"]+)"/g)];
  const nowhere = named.flatMap(([, ids = ""]) => ids.split(" ")).filter((id) => !tags.has(id));
  assert.deepEqual(nowhere, []);
});

test("whatever the classic layout has elsewhere is there, and goes to one place", async () => {
  const page = await joinPage();
  const inPage = page.slice(page.indexOf('<main class="tab-shell">'));
  const named = [...inPage.matchAll(/ data-block="([^"]+)"/g)].map(([, name]) => name);
  const held = [...inPage.matchAll(/ data-holds="([^"]+)"/g)].flatMap(([, names = ""]) => names.split(" "));
  assert.deepEqual(held.sort(), named.sort());
});

test("every drawing that the page names is there", async () => {
  const files = (await Promise.all([".css", ".html", ".ts"].map(pageFiles))).flat();
  const texts = await Promise.all(files.map((file) => readFile(file, "utf8")));
  const named = new Set(texts.flatMap((text) => text.match(/\/art\/[\w/-]+\.svg/g) ?? []));
  const missing = [...named].filter((drawing) => !existsSync(`app/page${drawing}`));
  assert.deepEqual(missing, []);
  assert.ok(named.size > 0);
});
