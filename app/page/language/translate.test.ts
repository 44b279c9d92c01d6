import assert from "node:assert/strict";
import { test } from "node:test";
import { oneLine } from "../../shared/one_line.ts";
import { type Locale, takeCatalog } from "./catalog.ts";
import { translated } from "./translate.ts";

const german = (texts: Record<string, string>) => {
  const entries = Object.entries(texts).map(([english, de]) => [
    english,
    { es: "", fr: "", "pt-BR": "", de, nl: "", "en-AU": `${english}, mate` },
  ]);
  return Object.fromEntries(entries);
};

takeCatalog(
  german({
    Close: "Schließen",
    "My saved items": "Meine Gegenstände",
    "Give @Ugr$ZCm/": "Gib @Ugr$ZCm/",
    "{0} of {1}": "{1}, davon {0}",
    "Saved {0} of {1} items": "{0} von {1} Gegenständen gespeichert",
    "Saved {0}": "{0} gespeichert",
    "Price (in $&): {0}": "Preis: {0}",
    "Make named player: {0}": "{0} auswählen",
    "Drops for {0}": "Drops für {0}",
    "{0} selected": "{0} ausgewählt",
    "{0} selected · {1:text}": "{0} ausgewählt · {1}",
    "Delivery failed: {0:text}": "Lieferung fehlgeschlagen: {0}",
    "Deliver {0:text} to {1:text}?": "{0} an {1} liefern?",
    'Deliver "{0}" to {1:text}?': '"{0}" an {1} liefern?',
    "| Holds OFF": "| Halten: aus",
    "| Waiting: {0}": "| Wartend: {0}",
  }),
);

test("a text is translated whole, by its words or by what it counts", () => {
  const cases: [english: string, german: string][] = [
    ["Close", "Schließen"],
    ["close", "close"],
    ["constructor", "constructor"],
    ["1,204 selected", "1,204 ausgewählt"],
    // A gap for a text is translated as well.
    ["2 selected · My saved items", "2 ausgewählt · Meine Gegenstände"],
    ["2 selected · Bob", "2 ausgewählt · Bob"],
    ["2 selected · Close, My saved items", "2 ausgewählt · Schließen, Meine Gegenstände"],
    [
      "Delivery failed: Close; My saved items; Bob",
      "Lieferung fehlgeschlagen: Schließen; Meine Gegenstände; Bob",
    ],
    ["Delivery failed: Saved Bob", "Lieferung fehlgeschlagen: Bob gespeichert"],
    ["Deliver Saved 3 to My saved items?", "3 gespeichert an Meine Gegenstände liefern?"],
    ['Deliver "Road to Ruin" to Bob?', '"Road to Ruin" an Bob liefern?'],
    // The template with the most words wins, and what fills it stays as it is.
    ["Saved 3 of 4 items", "3 von 4 Gegenständen gespeichert"],
    ["Saved Close", "Close gespeichert"],
    ["Bob of Close of {0}", "Close of {0}, davon Bob"],
    ["Price (in $&): $& and {1}", "Preis: $& and {1}"],
    // A status line is translated part by part, but a player's name is not one of its parts.
    ["Drops for 1 | Close | Holds OFF | Waiting: 3", "Drops für 1 | Close | Halten: aus | Wartend: 3"],
    ["Make named player: 1 | Close", "1 | Close auswählen"],
    ["Close | Something new | Holds OFF", "Close | Something new | Halten: aus"],
    ["Give @Ugr$ZCm/", "Give @Ugr$ZCm/"],
    ["Saved @Ugr$ZCm/&tH!t", "Saved @Ugr$ZCm/&tH!t"],
  ];
  for (const [english, text] of cases) {
    assert.equal(translated(english, "de"), text);
    assert.equal(translated(english, "en"), english);
  }
});

test("a language without a text of its own shows the English one", () => {
  const cases: [english: string, language: Locale, text: string][] = [
    ["Close", "fr", "Close"],
    ["Saved Bob", "fr", "Saved Bob"],
    ["Close", "en-AU", "Close, mate"],
    ["Delivery failed: Close", "en-AU", "Delivery failed: Close, mate, mate"],
  ];
  for (const [english, language, text] of cases) assert.equal(translated(english, language), text);
});

test("white space of every kind counts as one space", () => {
  assert.equal(oneLine("\n  My\u00a0saved \t\u2003 items\ufeff "), "My saved items");
});
