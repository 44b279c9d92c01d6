/** What a run would do, and to whom: the player reads it before he presses anything. */

import { html, render } from "lit-html";
import { elementGroup } from "../../../page/elements.ts";
import { type Icon, icon } from "../../../page/workspace/icons.ts";
import { ME, namesReached } from "../../party/page/index.ts";
import { titleOf } from "./catalog_rules.ts";
import type { PanelState } from "./control_states.ts";
import { completableIn, MAP_SCOPES, missionsIn } from "./selection_rules.ts";

const { missionFate } = elementGroup({ missionFate: "dl" });

interface Fate {
  icon: Icon;
  /** "everyone" stands for the names of the lobby. */
  who: string;
  what: string;
}

const KEPT: Fate = { icon: "check", who: "Kept", what: "Levels, items and rewards." };
const FOR_GOOD: Fate = { icon: "progress", who: "For good", what: "What is completed can't be undone." };

const forEveryone = (what: string): Fate => ({ icon: "party", who: "everyone", what });

function completed({ scope, preview }: PanelState): string {
  if (MAP_SCOPES.includes(scope)) return "What is discovered counts for the whole lobby.";
  const [mission, ...others] = completableIn(preview);
  if (!mission) return "What is completed counts for the whole lobby.";
  if (!others.length) return `${titleOf(mission)} is completed for the whole lobby.`;
  return `${others.length + 1} missions are completed for the whole lobby.`;
}

function replayed({ preview, method, startingPoint }: PanelState): Fate[] {
  const [mission] = missionsIn(preview);
  const title = mission ? titleOf(mission) : "The mission";
  if (method === "save") {
    return [{ icon: "party", who: ME, what: `${title} is loaded again, with your character in it.` }];
  }
  const isBeginning = !startingPoint || startingPoint.beginning;
  return [
    forEveryone(
      isBeginning
        ? `${title} starts again from its beginning. The whole lobby travels together.`
        : `${title} starts again from this objective. The whole lobby travels together.`,
    ),
    {
      icon: "progress",
      who: "Later missions",
      what: "Those that nobody has started are locked until this one is completed again.",
    },
  ];
}

function fateOf(state: PanelState): Fate[] {
  if (state.view === "practice") return [...replayed(state), KEPT];
  if (state.view === "complete") return [forEveryone(completed(state)), FOR_GOOD];
  return [forEveryone("All progress that their own content allows."), FOR_GOOD];
}

export function drawFate(state: PanelState): void {
  render(
    fateOf(state).map(
      ({ icon: name, who, what }) => html`<div>
        ${icon(name)}
        <dt>${who === "everyone" ? namesOfLobby() : html`<span>${who}</span>`}</dt>
        <dd>${what}</dd>
      </div>`,
    ),
    missionFate,
  );
}

function namesOfLobby() {
  const names = namesReached("all");
  if (!names.length) return html`<span>Everyone in the lobby</span>`;
  return names.map(
    (name, at) =>
      html`${at ? ", " : ""}${name === ME ? html`<span>${ME}</span>` : html`<span data-i18n-skip>${name}</span>`}`,
  );
}
