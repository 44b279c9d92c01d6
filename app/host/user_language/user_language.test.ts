import assert from "node:assert/strict";
import { test } from "node:test";
import { temporaryFolder } from "../../../test/temporary_folder.ts";
import { createUserLanguage } from "./user_language.ts";

test("the host speaks the language that the page has told last, also after a restart", async () => {
  const profile = temporaryFolder();
  const { say, onChange, handlers } = createUserLanguage(profile);
  const heard: string[] = [];
  onChange(() => heard.push(say("Open Brassfern")));
  const page = { sender: { id: 1 } };
  const set = (code: string) => handlers.setUserLanguage(page, code);
  assert.equal(say("Open Brassfern"), "Open Brassfern");
  for (const code of ["de", "de", "nl", "en-AU", "de"]) await set(code);
  assert.deepEqual(heard, ["Brassfern öffnen", "Brassfern openen", "Open Brassfern", "Brassfern öffnen"]);
  assert.equal(createUserLanguage(profile).say("All files"), "Alle Dateien");
});
