import assert from "node:assert/strict";
import { mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { Page } from "puppeteer-core";
import preserved from "../app/page/language/catalog/ui_language_preserved.json";
import { findKey, takeCatalog, ZorvLanguageCatalog } from "../app/page/language/catalog.ts";
import type { ZorvTranslateUi } from "../app/page/language/page_translator.ts";
import { translated } from "../app/page/language/translate.ts";
import { USED_TEXTS } from "../build/unused_texts.ts";
import { gameWords } from "../practice/game.ts";

takeCatalog(JSON.parse(readFileSync("dist/page/language_catalog.json", "utf8")));

/** A whole run names the translations that none of its stories has needed. */
const used = new Set<string>();
for (const [text, translations] of Object.entries(ZorvLanguageCatalog)) {
  Object.defineProperty(ZorvLanguageCatalog, text, {
    get() {
      used.add(text);
      return translations;
    },
  });
}
process.once("exit", () => {
  mkdirSync(USED_TEXTS, { recursive: true });
  writeFileSync(join(USED_TEXTS, `${process.pid}.json`), JSON.stringify([...used]));
});

/** What the page has said since the last story, in its English. */
const shown = new Set<string>();

const hasTranslation = (text: string): boolean =>
  translated(text, "de") !== text || text in preserved || findKey(text) !== undefined;

export const assertTranslated = (texts: readonly string[]): void =>
  assert.deepEqual(
    texts.filter((text) => !hasTranslation(text)),
    [],
    "These texts of the page have no translations",
  );

/** Fails the story that has shown them: a hook after all of them would keep those behind it from tidying up. */
export function checkTranslations(): void {
  const isOwn = (text: string) =>
    !text.startsWith("@U") && ![...gameWords].some((words) => words && text.includes(words));
  const own = [...shown].filter(isOwn);
  shown.clear();
  assertTranslated(own);
}

/** Listens to whatever the page says from now on, without data, replies and logs. */
export async function collectTexts(page: Page): Promise<void> {
  await page.exposeFunction("zorvSaid", (texts: string[]) => {
    for (const text of texts) shown.add(text);
  });
  await page.evaluate(() => {
    const { ZorvTranslateUi: translator, zorvSaid } = window as unknown as {
      ZorvTranslateUi: typeof ZorvTranslateUi;
      zorvSaid(texts: string[]): void;
    };
    const said = new Set<string>();
    new MutationObserver((changes) => {
      const before = said.size;
      for (const { target, addedNodes } of changes) {
        for (const node of addedNodes.length ? addedNodes : [target]) {
          if (!node.isConnected) continue;
          for (const { source } of translator.audit(node)) said.add(source);
        }
      }
      // All in one call: a start says 1600 texts, and as many calls keep page and story busy for a second or more.
      if (said.size > before) zorvSaid([...said].slice(before));
    }).observe(document.body, { subtree: true, childList: true, characterData: true });
  });
}
