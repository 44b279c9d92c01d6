/**
 * A choice of players beside the controls that need one. It shows what is chosen elsewhere and chooses there: it has
 * no target of its own.
 */

import { html, nothing, render } from "lit-html";
import { answerTo } from "../../../page/actions/answers.ts";
import { attempt } from "../../../page/attempt.ts";
import { originalText } from "../../../page/language/page_translator.ts";
import { workspaceEnabled } from "../../../page/workspace/workspace.ts";
import { recordOf } from "../../../shared/loose_values.ts";
import {
  chooseNamedBoostTarget,
  setBoostTargetScope,
  setPublicBoostScope,
  setTarget,
} from "./named_player.ts";
import { partyState } from "./party_state.ts";
import { pickSummary, updateTargetSummaries } from "./party_view.ts";
import { playerLabel, playerValue } from "./player_target.ts";
import { setSpawnAnchor } from "./spawn_anchor.ts";

type Option = [value: string, text: string, isPlayer?: boolean];

/** What a choice shows, and where it chooses. */
interface Source {
  options(): Option[];
  value(): string;
  choose(value: string, picker: Element): unknown;
}

const PLAYER = "player:";
const SCOPE = "scope:";

const scopeOf = (mode: "public" | "party"): Source => ({
  options: () => [
    ["", "Choose a player"],
    ...(mode === "public" ? [[`${SCOPE}local`, "My Character"] satisfies Option] : []),
    [`${SCOPE}all`, "All Players"],
    [`${SCOPE}nonhost`, "Other Players"],
    ...partyState.players.map((player): Option => [PLAYER + playerValue(player), playerLabel(player), true]),
  ],
  value() {
    const { selectedTarget, publicBoostScope, boostTargetScope } = partyState;
    const scope = mode === "public" ? publicBoostScope : boostTargetScope;
    return scope === "selected" ? selectedTarget && PLAYER + selectedTarget : SCOPE + scope;
  },
  choose(value) {
    if (value.startsWith(PLAYER)) return chooseNamedBoostTarget(value.slice(PLAYER.length), mode);
    const setScope = mode === "public" ? setPublicBoostScope : setBoostTargetScope;
    return value && setScope(value.slice(SCOPE.length));
  },
});

/** Another list of the page, by its id. */
function listOf(id: string): Source {
  const list = () => document.getElementById(id) as HTMLSelectElement | null;
  return {
    options: () => Array.from(list()?.options ?? [], (option) => [option.value, originalText(option)]),
    value: () => list()?.value ?? "",
    choose(value) {
      const source = list();
      if (!source) return;
      source.value = value;
      source.dispatchEvent(new Event("change", { bubbles: true }));
    },
  };
}

const boosts = scopeOf("public");
const partyActions = scopeOf("party");
const movement = listOf("movementScope");
const spawnNear: Source = {
  ...listOf("boostSpawnAnchor"),
  async choose(value, picker) {
    await setSpawnAnchor(value, picker);
    updateTargetSummaries();
  },
};
const players = listOf("targetSelect");
const namedPlayer: Source = {
  ...players,
  options: () => players.options().map(([value, text]) => [value, text, value !== ""]),
  value: () => partyState.selectedTarget,
  choose(value) {
    if (value) setPublicBoostScope("selected");
    return setTarget(value);
  },
};

interface PickerRow {
  /** A panel, or the fold of commands for one player in it. */
  place: string;
  source: Source;
  label: string;
}

const panel = (name: string) => `[data-zorv-panel="${name}"]:not([hidden])`;
const shortcuts = (name: string) => `${panel(name)} .gameplay-advanced`;
const block = (name: string) => `[data-block="${name}"]`;

const rows = (source: Source, label: string, ...places: string[]): PickerRow[] =>
  places.map((place) => ({ place, source, label }));

/** These stand in either layout. */
const alwaysThere = rows(boosts, "Apply to", "[data-farming-target-picker]");

/** Of two in one place, the later one stands first. A place that is not in the page has none. */
const inWorkspace: readonly PickerRow[] = [
  ...rows(
    boosts,
    "Apply to",
    ...["boost-levels", "boost-currency", "boost-unlocks", "boost-inventory", "boost-max-all"].map(panel),
  ),
  ...rows(
    namedPlayer,
    "Named player (remote targeting requires host)",
    ...["boost-levels", "boost-currency", "boost-unlocks", "boost-drops"].map(shortcuts),
  ),
  ...rows(boosts, "Shinies: Deliver to (backpack drops stay local)", panel("boost-drops")),
  ...rows(partyActions, "Party action target", panel("streamer-chaos")),
  ...rows(
    movement,
    "Movement applies to",
    ...["move-presets", "move-speed", "move-jump", "move-infjump", "move-wall", "move-glide"].map(panel),
    panel("move-flight"),
  ),
  ...rows(namedPlayer, "Selected player for teleport", panel("move-teleport")),
  ...rows(namedPlayer, "Named player (experimental; see limits below)", panel("boost-late-join")),
  ...rows(namedPlayer, "Mayhem player (UVH still applies to the lobby)", panel("boost-uvh")),
  ...rows(namedPlayer, "Named player (when Named Player mode is selected)", panel("boost-ground-loot")),
  ...rows(namedPlayer, "Player for Pull Cam to Target", panel("boost-debug")),
  ...rows(boosts, "Clear Fog applies to", panel("travel-reveal")),
  ...rows(
    namedPlayer,
    "Named player for game toggle (host only)",
    ...["boost-weapon-tests", "combat-skill-tests"].map(shortcuts),
  ),
  ...rows(namedPlayer, "Named spawn player", block("actor-spawn")),
  ...rows(spawnNear, "Spawn near", block("item-pools")),
  ...rows(namedPlayer, "Named spawn player", block("item-pools")),
];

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
      if (next !== picker.drawn) render(options.map(optionRow), select);
      picker.drawn = next;
      // One that the user has open keeps what he is choosing.
      if (select !== document.activeElement && select.value !== value) select.value = value;
    }
  }
}

const optionRow = ([value, text, isPlayer]: Option) =>
  html`<option value=${value} data-i18n-skip=${isPlayer ? "" : nothing}>${text}</option>`;

function makePicker(home: Element, { source, label }: PickerRow): void {
  const row = document.createElement("div");
  row.className = "row workspace-inline-target";
  const change = ({ currentTarget }: Event) => choose(currentTarget as HTMLSelectElement, source);
  render(
    html`<label class="field">${label}<select @change=${change}></select></label>
      <button class="plain" data-zorv-bridge-refresh>Refresh players</button>`,
    row,
  );
  const heading = home.querySelector(":scope > :is(h2, summary)");
  const before = home.querySelector(":scope > .workspace-scope-note") ?? heading;
  if (before) before.after(row);
  else home.prepend(row);
  const select = row.querySelector("select");
  if (select) made.push({ select, source, drawn: "" });
}

/** A game that answers at once needs no words. */
const WONDER_MS = 400;

/** A choice that the game refuses would jump back without a word. */
async function choose(select: HTMLSelectElement, source: Source): Promise<void> {
  const answer = answerTo(select);
  const tellPick = () => {
    const problem = () => pickSummary()?.text ?? "";
    if (problem()) answer.tell({ text: problem(), kind: pickSummary()?.kind ?? "", problem });
  };
  const wonder = setTimeout(tellPick, WONDER_MS);
  await attempt("choice of a player failed", async () => {
    const reply = await source.choose(select.value, select);
    if (recordOf(reply).ok === false) tellPick();
  });
  clearTimeout(wonder);
  // With the focus on it, it would stay at what has been refused.
  select.value = source.value();
  syncTargets();
}

export function wireTargetPickers(): void {
  for (const row of workspaceEnabled ? [...alwaysThere, ...inWorkspace] : alwaysThere) {
    for (const home of document.querySelectorAll(row.place)) makePicker(home, row);
  }
  window.addEventListener("zorv-targets-changed", syncTargets);
  // After whatever the event brings about.
  for (const type of ["change", "focusout"]) {
    document.addEventListener(type, () => queueMicrotask(syncTargets));
  }
  syncTargets();
}
