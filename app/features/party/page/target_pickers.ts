/**
 * In the task workspace, a choice of players stands beside the controls that need one. It shows what is chosen
 * elsewhere and chooses there: it has no target of its own.
 */

import { html, nothing, render } from "lit-html";
import { attempt } from "../../../page/attempt.ts";
import { originalText } from "../../../page/language/page_translator.ts";
import { workspaceEnabled } from "../../../page/workspace/workspace.ts";
import { chooseNamedBoostTarget, setBoostTargetScope, setPublicBoostScope } from "./named_player.ts";
import { partyState } from "./party_state.ts";
import { playerLabel, playerValue } from "./player_target.ts";

/** Boosts, party actions, or another list of the page that is mirrored here, by its id. */
type Choice = "public" | "party" | "targetSelect" | "movementScope" | "boostSpawnAnchor";

interface PickerRow {
  /** A panel, or the fold of commands for one player in it. */
  place: string;
  shows: Choice;
  label: string;
}

const panel = (name: string) => `[data-zorv-panel="${name}"]:not([hidden])`;
const shortcuts = (name: string) => `${panel(name)} .gameplay-advanced`;
const block = (name: string) => `[data-block="${name}"]`;

const rows = (shows: Choice, label: string, ...places: string[]): PickerRow[] =>
  places.map((place) => ({ place, shows, label }));

/** Of two in one place, the later one stands first. A place that is not in the page has none. */
const pickers: readonly PickerRow[] = [
  ...rows(
    "public",
    "Apply to",
    ...["boost-levels", "boost-currency", "boost-unlocks", "boost-inventory", "boost-max-all"].map(panel),
  ),
  ...rows(
    "targetSelect",
    "Named player (remote targeting requires host)",
    ...["boost-levels", "boost-currency", "boost-unlocks", "boost-drops"].map(shortcuts),
  ),
  ...rows("public", "Shinies: Deliver to (backpack drops stay local)", panel("boost-drops")),
  ...rows("party", "Party action target", panel("streamer-chaos")),
  ...rows(
    "movementScope",
    "Movement applies to",
    ...["move-presets", "move-speed", "move-jump", "move-infjump", "move-wall", "move-flight"].map(panel),
  ),
  ...rows("targetSelect", "Selected player for teleport", panel("move-teleport")),
  ...rows("targetSelect", "Named player (experimental; see limits below)", panel("boost-late-join")),
  ...rows("targetSelect", "Mayhem player (UVH still applies to the lobby)", panel("boost-uvh")),
  ...rows("targetSelect", "Named player (when Named Player mode is selected)", panel("boost-ground-loot")),
  ...rows("targetSelect", "Player for Pull Cam to Target", panel("boost-debug")),
  ...rows("public", "Clear Fog applies to", panel("travel-reveal")),
  ...rows(
    "targetSelect",
    "Named player for game toggle (host only)",
    ...["boost-weapon-tests", "combat-skill-tests"].map(shortcuts),
  ),
  ...rows("targetSelect", "Named spawn player", block("actor-spawn")),
  ...rows("boostSpawnAnchor", "Spawn near", block("item-pools")),
  ...rows("targetSelect", "Named spawn player", block("item-pools")),
];

interface Picker {
  select: HTMLSelectElement;
  shows: Choice;
  /** What its options were drawn from. */
  drawn: string;
}

const made: Picker[] = [];

type Option = [value: string, text: string];

const PLAYER = "player:";
const SCOPE = "scope:";

const canonical = (id: string) => document.getElementById(id) as HTMLSelectElement | null;

function optionsFor(shows: Choice): Option[] {
  if (shows !== "public" && shows !== "party") {
    return Array.from(canonical(shows)?.options ?? [], (option) => [option.value, originalText(option)]);
  }
  return [
    ["", "Choose a player"],
    ...(shows === "public" ? [[`${SCOPE}local`, "My Character"] satisfies Option] : []),
    [`${SCOPE}all`, "All Players"],
    [`${SCOPE}nonhost`, "Other Players"],
    ...partyState.players.map((player): Option => [PLAYER + playerValue(player), playerLabel(player)]),
  ];
}

function valueFor(shows: Choice): string {
  const { selectedTarget, pendingTargetValue, publicBoostScope, boostTargetScope } = partyState;
  if (shows === "targetSelect") return pendingTargetValue || selectedTarget;
  if (shows !== "public" && shows !== "party") return canonical(shows)?.value ?? "";
  const scope = shows === "public" ? publicBoostScope : boostTargetScope;
  if (scope !== "selected") return SCOPE + scope;
  return selectedTarget && PLAYER + selectedTarget;
}

export function syncTargets(): void {
  for (const shows of new Set(made.map(({ shows }) => shows))) {
    const options = optionsFor(shows);
    const next = JSON.stringify(options);
    const value = valueFor(shows);
    for (const picker of made) {
      if (picker.shows !== shows) continue;
      const { select } = picker;
      if (next !== picker.drawn) render(options.map(optionOf(shows)), select);
      picker.drawn = next;
      // One that the user has open keeps what he is choosing.
      if (select !== document.activeElement && select.value !== value) select.value = value;
    }
  }
}

const optionOf =
  (shows: Choice) =>
  ([value, text]: Option) => {
    const isPlayer = shows === "targetSelect" ? value !== "" : value.startsWith(PLAYER);
    return html`<option value=${value} data-i18n-skip=${isPlayer ? "" : nothing}>${text}</option>`;
  };

async function choose(shows: Choice, value: string): Promise<void> {
  if (shows === "public" || shows === "party") {
    if (value.startsWith(PLAYER)) await chooseNamedBoostTarget(value.slice(PLAYER.length), shows);
    else if (value)
      (shows === "public" ? setPublicBoostScope : setBoostTargetScope)(value.slice(SCOPE.length));
    return;
  }
  const source = canonical(shows);
  if (!source) return;
  source.value = value;
  source.dispatchEvent(new Event("change", { bubbles: true }));
}

function makePicker({ place, shows, label }: PickerRow): void {
  const home = document.querySelector(place);
  if (!home) return;
  const row = document.createElement("div");
  row.className = "row workspace-inline-target";
  const change = async ({ currentTarget }: Event) => {
    const select = currentTarget as HTMLSelectElement;
    const hadFocus = select === document.activeElement;
    select.blur();
    select.disabled = true;
    await attempt("choice of a player failed", () => choose(shows, select.value));
    select.disabled = false;
    syncTargets();
    // Whoever works with the keys goes on from here, unless he has gone elsewhere meanwhile.
    if (hadFocus && document.activeElement === document.body) select.focus();
  };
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
  if (select) made.push({ select, shows, drawn: "" });
}

export function wireTargetPickers(): void {
  if (!workspaceEnabled) return;
  for (const row of pickers) makePicker(row);
  window.addEventListener("zorv-targets-changed", syncTargets);
  // After whatever the event brings about.
  for (const type of ["change", "focusout"]) {
    document.addEventListener(type, () => queueMicrotask(syncTargets));
  }
  syncTargets();
}
