import assert from "node:assert/strict";
import { test } from "node:test";
import { codesInList, codesInText } from "./code_site_rows.ts";

const page = "https://codes.test/QEB/Borderlands4/Codes.html";
const inText = (text: string) => codesInText(text, page);
const listed = (answer: unknown) => codesInList(JSON.stringify(answer), page) ?? [];

test("codes are found wherever they lie, each once, with the listing of what holds them", () => {
  const rows = listed({
    listing: "Modded",
    base85: "@U1",
    items: [
      { code: "@U2" },
      { code: "@U3", listing: "Legit" },
      { code: "@U2", listing: "Legit" },
      { code: "U4" },
    ],
    note: "no code",
  });
  assert.deepEqual(
    rows.map(({ serial, listing }) => [serial, listing]),
    [
      ["@U1", "Modded"],
      ["@U2", "Modded"],
      ["@U3", "Legit"],
    ],
  );
  const inContainers = listed({
    list: [{ code: "@U1" }, { listing: "Modded", list: [{ code: "@U2" }, {}] }],
  });
  assert.deepEqual(
    inContainers.map(({ listing }) => listing),
    ["QEB", "Modded"],
  );
  assert.equal(listed({ modded: [{ code: "@U1" }] })[0]?.listing, "QEB");
  assert.deepEqual([listed(5), listed([]), listed("@Ugr$ZCm/&tH!t{KgK/Shxu>k")], [[], [], []]);
});

test("an answer for people is searched for codes", () => {
  const rows = inText('Take @U123456789012 or "@U123456789012", not @U12345678901.');
  assert.deepEqual(
    rows.map(({ serial, name, url }) => [serial, name, url]),
    [["@U123456789012", "QEB Serial", page]],
  );
  const shown = inText(
    '<!DOCTYPE html><input placeholder="@Ugxxxxxxxxxxxxxx..."><td data-code="@U12345678&lt;012">@U1&amp;3456789012</td>&quot;@U123456789012&quot;',
  );
  assert.deepEqual(
    shown.map(({ serial }) => serial),
    ["@U12345678<012", "@U1&3456789012", "@U123456789012"],
  );
  const cut = '<b>Warning</b>: [{"code":"@U1\\/3456789\\u0026012","name":"';
  assert.deepEqual(
    inText(cut).map(({ serial }) => serial),
    ["@U1/3456789&012"],
  );
  // Deeper than any list, and than the stack.
  const depth = 100_000;
  const nested = `${"[".repeat(depth)}{"code":"@U123456789012"}${"]".repeat(depth)}`;
  assert.equal(codesInList(nested, page), undefined);
  assert.equal(inText(nested).length, 1);
});

test("tags say what the row itself doesn't", () => {
  const cases: [row: object, says: object][] = [
    [
      { tags: ["Jakobs", "legendary grenade"] },
      { manufacturer: "Jakobs", category: "Jakobs", type: "Ordnance", rarity: "Legendary" },
    ],
    [
      { tags: "Jakobs", maker: "cov", type: "ar" },
      { manufacturer: "CoV", type: "Assault Rifle" },
    ],
    [{ notes: "Borderlands pistol" }, { manufacturer: "", category: "BL4 Codes" }],
    [{ notes: "by order" }, { manufacturer: "Order" }],
    [{ tags: ["#TorgueShotgun"] }, { manufacturer: "Torgue" }],
    [{ category: "Class Mods" }, { category: "Classmod" }],
    [{ category: "Misc" }, { category: "Misc" }],
    [{ meta: { a: "x", b: " " }, tag: "y" }, { tags: ["qeb", "x", "y"] }],
    [
      { image: "img/a.png", votes: 3 },
      { catalog_parameters: { votes: 3 }, image_url: `${new URL("img/a.png", page)}` },
    ],
  ];
  for (const [row, says] of cases) {
    const [found = {}] = listed([{ value: "@U1", ...row }]);
    const read = Object.fromEntries(
      Object.keys(says).map((name) => [name, found[name as keyof typeof found]]),
    );
    assert.deepEqual(read, says, JSON.stringify(row));
  }
});
