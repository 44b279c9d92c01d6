/**
 * What the host says outside of the page, in the tray and in the system's own dialogs. The user chooses the language in
 * the page, which tells it; the tray may be there long before a page, so the choice is kept.
 */

import { readFileSync } from "node:fs";
import { join } from "node:path";
import { choosePath, type FileDialog } from "../../desktop/system/file_dialogs.ts";
import { languageOperations } from "../../shared/user_language.ts";
import { queueSettingsWrite } from "../files/write_queue.ts";
import { writeFileWhole } from "../files/write_whole.ts";
import { handlersOf } from "../operation_registry.ts";
import words from "./texts.json";

const TEXTS: Readonly<Record<string, Readonly<Record<string, string>>>> = words;

export function createUserLanguage(profile: string) {
  const path = join(profile, "ui-language.txt");
  let language: string | undefined;
  let changed = () => {};

  function current(): string {
    language ??= storedIn(path);
    return language;
  }

  /** Where there is no translation, the English text. */
  const say = (text: string): string => TEXTS[text]?.[current()] ?? text;

  return {
    say,
    choosePath: ({ title, types = [], ...dialog }: FileDialog): Promise<string | undefined> =>
      choosePath({
        ...dialog,
        title: say(title),
        types: types.map(({ name, extensions }) => ({ name: say(name), extensions })),
      }),
    onChange(listener: () => void): void {
      changed = listener;
    },
    handlers: handlersOf(languageOperations, {
      async setUserLanguage(_context, code) {
        // The page says it at each start.
        if (code === current()) return;
        language = String(code);
        changed();
        await queueSettingsWrite(path, () => writeFileWhole(path, String(code)));
      },
    }),
  };
}

function storedIn(path: string): string {
  try {
    return readFileSync(path, "utf8");
  } catch {
    return "en";
  }
}
