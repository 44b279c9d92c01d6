import assert from "node:assert/strict";
import { test } from "node:test";
import { gameMarkup, resolveMarkup } from "./game_markup.ts";

const span = (classes: string, content: string) => `<span class="oak-markup ${classes}">${content}</span>`;
const icon = (key: string) => span(`img_icon ${key}`, "&nbsp;");
const glyph = (attributes: string) => `<gbx-glyph class="Ico_Glyph_Markup" ${attributes}></gbx-glyph>`;

/** Each stands in a paragraph of its own. */
const MARKED: readonly [text: string, html: string][] = [
  ["a [boldtext]b[/boldtext] c", `a ${span("boldtext", "b&nbsp;")}c`],
  ["[boldtext]b[/boldtext]", span("boldtext", "b&nbsp;")],
  ["[fire]b[/fire], c", `${span("fire", "b")}, c`],
  ["[fire]b[/fire] .c", `${span("fire", "b")}. c`],
  ["[fire]b[/fire]-5", `${span("fire", "b")}-5`],
  ["[fire]b[/fire]- 5", `${span("fire", "b&nbsp;")}- 5`],
  ["([fire]b[/fire])", `(${span("fire", "b")})`],
  ["[fire_icon] 5", `${icon("fire_icon")}5`],
  ["a [newline] b", 'a </p><p cohinline class="markup_newline markup_content"> b'],
  ["[secondary]a [fire]b[/fire][/secondary] c", `${span("secondary", `a ${span("fire", "b")}&nbsp;`)}c`],
  [
    "Press [glyph]Use[/glyph] now",
    `Press${span("nowrap", `&nbsp;${glyph('action="Use" submap=""')}&nbsp;`)}now`,
  ],
  ["[key]E[/key]", span("nowrap", `${glyph('key="E" submap="" force_keyboard="true"')}&nbsp;`)],
  ["a [ b [x] [fire]c[/fire]", `a [ b [x] ${span("fire", "c&nbsp;")}`],
  ["[/fire] a [fire]b[/fire]", "[/fire] a [fire]b[/fire]"],
  ["[robodealer_icon] a [", "[robodealer_icon] a ["],
];

test("brackets colour a text and place icons in it", () => {
  for (const [text, html] of MARKED) {
    assert.equal(resolveMarkup(text), `<p cohinline class="markup_content">${html}</p>`, text);
  }
  assert.equal(resolveMarkup("no brackets"), "no brackets");
  assert.equal(gameMarkup(undefined), "");
});

/** All that the markup itself writes into a tag. */
const TAG =
  /<\/?(?:p|span|gbx-glyph)(?: cohinline)?(?: (?:class|action|submap|key|force_keyboard|force_gamepad)="[^"<>[\]]*")*>/g;

test("no text brings an element or an attribute of its own", () => {
  const attack = "x onclick=alert(1) ";
  for (const text of [
    "<img src=x onerror=alert(1)>",
    `[a" ${attack}]b[/a" ${attack}]`,
    `[glyph][${attack}]b[/${attack}][/glyph]`,
    `[glyph]" ${attack}[fire_icon][/glyph]`,
    `[a[b ${attack}]c[/a[b ${attack}] [/b ${attack}">c]`,
    "[a][b]c[k[/b]d] [/k[/a]d]",
  ]) {
    assert.doesNotMatch(gameMarkup(text).replace(TAG, ""), /[<>"]/, text);
  }
});
