/** Which language the page speaks. The page translator and everybody else hear of a change by the window's event. */

import { attempt } from "../attempt.ts";
import { readStored, store } from "../kept/page_storage.ts";
import { type LanguageCatalog, type Locale, locales, takeCatalog } from "./catalog.ts";

/** What the page and the editor in its frame say to each other. */
type UiLanguageMessage =
  | { type: "zorv-ui-language"; language: Locale }
  /** The editor's page asks once, when it has loaded. */
  | { type: "zorv-ui-language-ready" };

const storageKey = "zorv.ui.language.v1";

const isLocale = (code: unknown): code is Locale => locales.some((locale) => locale === code);

const stored = readStored(storageKey);
let language: Locale = isLocale(stored) ? stored : "en";

let joined: Promise<void> | undefined;

/** Fetches the catalog at the first call. What the page already shows is translated when it comes. */
export function joinCatalog(): Promise<void> {
  joined ??= attempt("the language catalog could not be read", async () => {
    takeCatalog((await (await fetch("language_catalog.json")).json()) as LanguageCatalog);
    show();
  });
  return joined;
}

// Its way takes about as long as the rest of the start.
if (language !== "en") void joinCatalog();

function setLanguage(code: unknown): void {
  if (!isLocale(code)) return;
  language = code;
  store(storageKey, code);
  if (code !== "en") void joinCatalog();
  show();
}

function show(): void {
  apply();
  window.dispatchEvent(new Event("zorv-language-change"));
  tellEditor();
}

function apply(): void {
  document.documentElement.lang = language;
  for (const selector of selectors()) selector.value = language;
}

const selectors = () => document.querySelectorAll<HTMLSelectElement>("[data-language-selector]");

const editorWindow = () => document.querySelector<HTMLIFrameElement>("iframe#editorFrame")?.contentWindow;

// The editor's page has an origin of its own, and the language is no secret.
const tell = (receiver: Window | null | undefined, message: UiLanguageMessage): void =>
  receiver?.postMessage(message, "*");

const tellEditor = (): void => tell(editorWindow(), { type: "zorv-ui-language", language });

export function wireLanguage(): void {
  for (const selector of selectors()) selector.addEventListener("change", () => setLanguage(selector.value));
  // Another window of the page has chosen.
  window.addEventListener("storage", ({ key, newValue }) => {
    if (key === storageKey) setLanguage(isLocale(newValue) ? newValue : "en");
  });

  const isFramedEditor =
    document.documentElement.dataset.zorvLanguageSurface === "editor" && parent !== window;
  window.addEventListener("message", ({ source, data }: MessageEvent<Partial<UiLanguageMessage> | null>) => {
    if (data?.type === "zorv-ui-language-ready" && source === editorWindow()) tellEditor();
    if (data?.type === "zorv-ui-language" && isFramedEditor && source === parent) setLanguage(data.language);
  });
  if (isFramedEditor) tell(parent, { type: "zorv-ui-language-ready" });
  apply();
}

export const zorvI18n = {
  setLanguage,
  get language(): Locale {
    return language;
  },
};
