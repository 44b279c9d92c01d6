/**
 * A choice of players beside the controls that need one. It shows what is chosen elsewhere and chooses there: it has
 * no target of its own.
 */

import { html, nothing, render } from "lit-html";
import { answerTo } from "../../../page/actions/answers.ts";
import { attempt } from "../../../page/attempt.ts";
import { setRows } from "../../../page/controls/list_rows.ts";
import { drawListSegments } from "../../../page/controls/list_segments.ts";
import { isUnfolded } from "../../../page/controls/unfolded_lists.ts";
import { originalText } from "../../../page/language/page_translator.ts";
import { recordOf } from "../../../shared/loose_values.ts";
import { playerValue } from "../../../shared/player_value.ts";
import {
  chooseNamedBoostTarget,
  setBoostTargetScope,
  setPublicBoostScope,
  setTarget,
} from "./chosen_player.ts";
import { partyState } from "./party_state.ts";
import { pickSummary, updateTargetSummaries } from "./party_view.ts";
import { labelOfTarget, ME, playerLabel } from "./player_target.ts";
import { namedPlayerLabel } from "./scopes.ts";
import { setSpawnAnchor } from "./spawn_anchor.ts";

type Option = [value: string, text: string, isName?: boolean];

/** What a choice shows, and where it chooses. */
interface Source {
  options(): Option[];
  value(): string;
  choose(value: string, picker: Element): unknown;
  /** Its options are always the same. */
  isFixed?: true;
  /** Whom a click reaches: all choices are in sight then, and the names of whoever is meant. */
  reaches?: string;
}

/** Of a list of players, what has a value is one. */
const optionOf = (value: string, text: string): Option => [value, text, value !== "" && text !== ME];

const PLAYER = "player:";
const SCOPE = "scope:";

const scopeOf = (mode: "public" | "party"): Source => ({
  reaches: mode === "public" ? "Boosts go to" : "Happens to",
  options: () => [
    ["", "Choose a player"],
    ...(mode === "public" ? [[`${SCOPE}local`, ME] satisfies Option] : []),
    ...partyState.players
      .map((player) => optionOf(PLAYER + playerValue(player), playerLabel(player, partyState)))
      // As a scope he is there already.
      .filter(([, text]) => mode === "party" || text !== ME),
    [`${SCOPE}nonhost`, "Other Players"],
    [`${SCOPE}all`, "All Players"],
  ],
  value() {
    const { selectedTarget, publicBoostScope, boostTargetScope } = partyState;
    const scope = mode === "public" ? publicBoostScope : boostTargetScope;
    if (scope !== "selected") return SCOPE + scope;
    if (mode === "public" && namedPlayerLabel(partyState) === ME) return `${SCOPE}local`;
    return selectedTarget && PLAYER + selectedTarget;
  },
  choose(value) {
    if (value.startsWith(PLAYER)) return chooseNamedBoostTarget(value.slice(PLAYER.length), mode);
    const setScope = mode === "public" ? setPublicBoostScope : setBoostTargetScope;
    return value && setScope(value.slice(SCOPE.length));
  },
});

/** What another list of the page offers, by its id. */
function listOf(id: string): Pick<Source, "options" | "value"> {
  const list = () => document.getElementById(id) as HTMLSelectElement | null;
  return {
    options: () => Array.from(list()?.options ?? [], (option) => [option.value, originalText(option)]),
    value: () => list()?.value ?? "",
  };
}

const players = listOf("targetSelect");

/** Boosts go to whom the user has just named. If that is himself, they still do once others name somebody else. */
export function boostNamed(value: string): void {
  if (value) setPublicBoostScope(labelOfTarget(value, partyState) === ME ? "local" : "selected");
}

/** By the name that markup has for it: `data-target-picker="named-player"`. */
const sources: Readonly<Record<string, Source>> = {
  boosts: scopeOf("public"),
  "party-actions": scopeOf("party"),
  "named-player": {
    ...players,
    options: () => players.options().map(([value, text]) => optionOf(value, text)),
    value: () => partyState.selectedTarget,
    choose(value) {
      boostNamed(value);
      return setTarget(value);
    },
  },
  "spawn-near": {
    ...listOf("boostSpawnAnchor"),
    isFixed: true,
    async choose(value, picker) {
      await setSpawnAnchor(value, picker);
      updateTargetSummaries();
    },
  },
};

interface Picker {
  select: HTMLSelectElement;
  source: Source;
  /** What its options were drawn from. */
  drawn: string;
}

const made: Picker[] = [];

export function syncTargets(): void {
  for (const source of new Set(made.map(({ source }) => source))) {
    const options = source.options();
    const next = JSON.stringify(options);
    const value = source.value();
    for (const picker of made) {
      if (picker.source !== source) continue;
      const { select } = picker;
      const { value: chosen } = select;
      if (next !== picker.drawn) setRows(select, options.map(rowOf));
      picker.drawn = next;
      if (select.value === value) continue;
      // One that the user has open keeps what he is choosing, for as long as that is there. The next status tries again.
      if (isUnfolded(select) && select.value === chosen) partyState.playerSelectSyncPending = true;
      else select.value = value;
    }
  }
  drawListSegments();
}

const rowOf = ([value, text, isName]: Option) => ({ value, text, isOurs: !isName });

/** What the place says becomes the list's label. Where its name is not to be read, it is the place's `title`. */
function makePicker(place: HTMLElement): void {
  const { targetPicker = "" } = place.dataset;
  const source = sources[targetPicker];
  if (!source) throw new Error(`There is no choice of players "${targetPicker}"`);
  const label = place.textContent;
  const name = place.title || nothing;
  place.title = "";
  const change = ({ currentTarget }: Event) => choose(currentTarget as HTMLSelectElement, source);
  place.replaceChildren();
  const answers = place.closest("[data-answers]") ? nothing : html`<p class="line answer" role="status"></p>`;
  if (answers !== nothing) place.dataset.answers = "latest";
  place.classList.add(...(source.reaches ? ["applies"] : ["row", "workspace-inline-target"]));
  const refresh = html`<button class="plain" data-zorv-bridge-refresh>Refresh players</button>`;
  render(
    source.reaches
      ? html`<b>${label}</b><select data-segments data-i18n-skip-options aria-label=${label} @change=${change}></select>
          ${refresh}
          <div>
            <p class="whom" data-whom=${targetPicker}>${source.reaches}</p>
            ${answers}
          </div>`
      : html`<label class="field">${label}<select data-i18n-skip-options aria-label=${name} @change=${change}></select></label>
          ${source.isFixed ? nothing : refresh}
          ${answers}`,
    place,
  );
  const select = place.querySelector("select");
  if (select) made.push({ select, source, drawn: "" });
}

/** A game that answers at once needs no words. */
const WONDER_MS = 400;

/** A choice that the game refuses would jump back without a word. */
async function choose(select: HTMLSelectElement, source: Source): Promise<void> {
  const answer = answerTo(select);
  const tellPick = () => {
    const left = source.value();
    // Whoever then chooses all players has nothing to do with it.
    const problem = () => (source.value() === left && pickSummary()?.text) || "";
    if (problem()) answer.tell({ text: problem(), kind: pickSummary()?.kind ?? "", problem });
  };
  const wonder = setTimeout(tellPick, WONDER_MS);
  await attempt("choice of a player failed", async () => {
    const reply = await source.choose(select.value, select);
    if (recordOf(reply).ok === false) tellPick();
  });
  clearTimeout(wonder);
  // Where only the focus tells that a list is open, it would stay at what has been refused.
  select.value = source.value();
  syncTargets();
}

export function wireTargetPickers(): void {
  for (const place of document.querySelectorAll<HTMLElement>("[data-target-picker]")) makePicker(place);
  window.addEventListener("zorv-targets-changed", syncTargets);
  // After whatever the event brings about.
  for (const type of ["change", "focusout"]) {
    document.addEventListener(type, () => queueMicrotask(syncTargets));
  }
  syncTargets();
}
