import { type Route, toGame } from "../../../page/actions/command.ts";
import { partyState } from "./party_state.ts";
import { keepChoice } from "./party_view.ts";
import { labelOfTarget, ME } from "./player_target.ts";
import { toShownPlayer } from "./routes.ts";
import { type Scope, scopeLabel } from "./scopes.ts";

/**
 * Where items go, in words and as a route. Whoever is named by the time that the player has answered, his question was
 * about this one.
 */
export function receiverOf(mode: Scope, select: HTMLSelectElement): { destination: string; route: Route } {
  if (mode !== "selected") return { destination: inSentence(scopeLabel(mode)), route: toGame };
  // Whoever is named elsewhere later, the next items go to him as well.
  keepChoice(select);
  const { value } = select;
  const label = labelOfTarget(value, partyState);
  return { destination: label === ME ? inSentence(label) : label, route: toShownPlayer(value) };
}

const inSentence = (label: string): string => label.toLowerCase();
