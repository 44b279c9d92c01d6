import assert from "node:assert/strict";
import { existsSync } from "node:fs";
import { readFile } from "node:fs/promises";
import { test } from "node:test";
import { joinPage, pageFiles } from "../../build/join_page.ts";
import { declaredElements } from "./elements.ts";
import { bringLateFeatures } from "./late_feature.ts";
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

test("every block that may move is expected somewhere", async () => {
  const page = await joinPage();
  const named = [...page.matchAll(/ data-block="([^"]+)"/g)].map(([, name]) => name);
  const places = await Promise.all(
    ["app/page/workspace/arrangement.ts", "app/page/header/app_menu.ts"].map((file) =>
      readFile(file, "utf8"),
    ),
  );
  const held = page.match(/ data-holds="[^"]+"/g)?.join() ?? "";
  assert.deepEqual(
    named.filter((name) => ![...places, held].some((place) => place.includes(`"${name}"`))),
    [],
  );
});

test("every drawing that the page names is there", async () => {
  const files = (await Promise.all([".css", ".html", ".ts"].map(pageFiles))).flat();
  const texts = await Promise.all(files.map((file) => readFile(file, "utf8")));
  const named = new Set(texts.flatMap((text) => text.match(/\/art\/[\w/-]+\.svg/g) ?? []));
  const missing = [...named].filter((drawing) => !existsSync(`app/page${drawing}`));
  assert.deepEqual(missing, []);
  assert.ok(named.size > 0);
});
