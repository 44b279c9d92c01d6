import assert from "node:assert/strict";
import { test } from "node:test";
import { type CatalogSources, joinLanguageCatalog } from "../../../build/language_catalog.ts";

/** The same text in all five languages. */
const all = (text: string) => ({ es: text, fr: text, "pt-BR": text, de: text, nl: text });

const nothing: CatalogSources = { additions: {}, overrides: [], context: [], australian: {}, preserved: {} };

test("corrections win over additions, the game's own words over both, and names stay", () => {
  const texts = joinLanguageCatalog({
    additions: { core: { Close: all("a"), Cash: all("a") }, feature: { Vault: all("a"), Garv: all("a") } },
    overrides: [
      ["Cash", "1", "2", "3", "4", "5"],
      ["Vault", "1", "2", "3", "4", "5"],
    ],
    context: [{ keys: ["Vault", "VAULT"], translations: all("c") }],
    australian: { Close: "Piss off" },
    preserved: { Garv: "A name" },
  });
  assert.deepEqual(texts, {
    Close: { ...all("a"), "en-AU": "Piss off" },
    Cash: { es: "1", fr: "2", "pt-BR": "3", de: "4", nl: "5", "en-AU": "Cash" },
    Vault: { ...all("c"), "en-AU": "Vault" },
    VAULT: { ...all("c"), "en-AU": "VAULT" },
  });
});

test("a fault in the texts is named", () => {
  const group = { keys: ["Vault"], translations: all("c") };
  const cases: [fault: string, sources: Partial<CatalogSources>][] = [
    ['" Close": white space to spare', { additions: { core: { " Close": all("a") } } }],
    ["Close: no text in nl", { additions: { core: { Close: { ...all("a"), nl: "" } } } }],
    ["Close: no text in de", { overrides: [["Close", "1", "2", "3"]] }],
    [
      "{0} of {1}: other gaps in fr",
      { additions: { core: { "{0} of {1}": { ...all("{1} {0}"), fr: "{0}" } } } },
    ],
    ["Open {0:txt}: other gaps in es", { additions: { core: { "Open {0:txt}": all("{0}") } } }],
    ["Open {0:text}: other gaps in es", { additions: { core: { "Open {0:text}": all("{0:text}") } } }],
    ["Close: in two files", { additions: { core: { Close: all("a") }, feature: { Close: all("a") } } }],
    ["Vault: in two groups", { context: [group, group] }],
    ["Close: Australian, but has no translations", { australian: { Close: "Piss off" } }],
    [
      "{0} on: other gaps in en-AU",
      { additions: { core: { "{0} on": all("{0}") } }, australian: { "{0} on": "On" } },
    ],
  ];
  for (const [fault, sources] of cases) {
    assert.throws(
      () => joinLanguageCatalog({ ...nothing, ...sources }),
      ({ message }: Error) => message.split("\n").includes(fault),
      fault,
    );
  }
});
