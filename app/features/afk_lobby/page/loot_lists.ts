/** The two item lists of the lobby, for whoever adds to them: nothing is sent by that, and no lobby starts. */

import type { Told } from "../../../page/actions/answers.ts";
import { grouped, setTextValue } from "../../../page/controls/lines.ts";
import { linesOf } from "../../../shared/lines_of.ts";
import { draftLoaded, saveDraft } from "./draft.ts";
import { controlOf } from "./form.ts";
import { isLocked } from "./lobby_state.ts";
import { drawChoice } from "./lobby_view.ts";

export type LootList = "pool" | "guaranteed";

const LISTS = {
  pool: { field: "codes", label: "loot pool" },
  guaranteed: { field: "guaranteed_codes", label: "guaranteed items" },
} as const;

export const listField = (list: LootList) => controlOf(LISTS[list].field) as HTMLTextAreaElement;

export const listOf = (name = ""): LootList => (name === "guaranteed" ? name : "pool");

/** Each text may hold several codes. Repeats are further copies. */
export async function appendLoot(texts: readonly string[], list: LootList): Promise<Told & { ok: boolean }> {
  await draftLoaded;
  if (isLocked()) {
    return { ok: false, text: "Stop AFK Lobby before changing its loot list.", kind: "warning" };
  }
  const codes = texts.flatMap(linesOf);
  if (!codes.length) return { ok: false, text: "Select an item first.", kind: "warning" };
  const field = listField(list);
  setTextValue(field, [field.value.trim(), ...codes].filter(Boolean).join("\n"));
  (controlOf("loot") as HTMLInputElement).checked = true;
  drawChoice();
  void saveDraft();
  const added = `Added ${grouped(codes.length)} item code(s) to AFK ${LISTS[list].label}.`;
  return { ok: true, text: `${added} Review them in Party & AFK → AFK Lobby before starting.`, kind: "ok" };
}
