import { joinCatalog, wireLanguage, zorvI18n } from "./language.ts";
import { wireTranslator } from "./page_translator.ts";

/** By then English is better than nothing. */
const HIDDEN_MS = 1000;

export function startLanguage(): void {
  wireLanguage();
  wireTranslator();
  if (zorvI18n.language === "en") return;
  // Nobody should see the English page flash by. Unlike a hidden page, a transparent one keeps the focus.
  const { style } = document.body;
  style.opacity = "0";
  const show = () => {
    style.opacity = "";
  };
  void joinCatalog().then(show);
  setTimeout(show, HIDDEN_MS);
}

/** So that a language chosen later is there at once. The host has some words of its own to say. */
export function prepareLanguages(): void {
  const tellHost = (): void => void zorv.setUserLanguage(zorvI18n.language);
  window.addEventListener("zorv-language-change", tellHost);
  // It may have been chosen before, be it at an earlier start.
  tellHost();
  requestIdleCallback(() => joinCatalog());
}
