import { ZorvTranslateUi } from "../../../page/language/page_translator.ts";
import { partyState } from "./party_state.ts";
import { labelOfTarget, ME } from "./player_target.ts";

/** How a player is called in texts that are not translated where they stand. */
export function spokenLabel(target: string): string {
  const label = labelOfTarget(target, partyState);
  return label === ME ? ZorvTranslateUi.text(ME) : label;
}
