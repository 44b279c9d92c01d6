/** What a click is about to spawn, and whom it attacks: right above the button. */

import { html, nothing, render, type TemplateResult } from "lit-html";
import { elementGroup } from "../../../page/elements.ts";
import { boldNames, ME, namesReached, nearWhom } from "../../party/page/index.ts";
import { devActorLooksLikeInteractiveObject } from "../shared/actor_names.ts";
import { spawnCount, spawnerFields, worldPosition } from "./payload.ts";
import { onActorSelected, selectedActor, selectedName } from "./selected_actor.ts";

const { devSpawnWhom } = elementGroup({ devSpawnWhom: "p" });
const { devActorCount, devAggroMode, devActorWorldX, devActorWorldY, devActorWorldZ } = spawnerFields;

const place = (): string => (worldPosition().world_xyz ? "at the given place" : nearWhom());

const verb = (): string => (spawnCount() === 1 ? "attacks" : "attack");

const attack = (names: readonly string[]) => html`, <span>${verb()}</span> ${boldNames(names)}`;

const BEHAVIOURS: Readonly<Record<string, () => TemplateResult>> = {
  // Whoever calls a boss is there for a fight.
  passive: () => html`, <b>${`${verb()} nobody`}</b>`,
  attack_me: () => attack([ME]),
  attack_party: () => attack(namesReached("all")),
  free_for_all: () => html`, <span>${`${verb()} everybody`}</span>`,
};

function draw(): void {
  const where = place();
  const isObject = devActorLooksLikeInteractiveObject(selectedActor());
  const behaviour = isObject ? nothing : BEHAVIOURS[devAggroMode.value]?.();
  const what = html`<span data-i18n-skip>${spawnCount()} × ${selectedName()}</span>, <span>${where}</span>${behaviour}`;
  let missing = where ? "" : "Choose a player";
  if (!selectedActor()) missing = "Choose an actor";
  devSpawnWhom.classList.toggle("warning", missing !== "");
  render(html`<span>${missing ? html`<span>${missing}</span>` : what}</span>`, devSpawnWhom);
}

export function wireSpawnNotice(): void {
  onActorSelected(draw);
  for (const field of [devActorCount, devAggroMode, devActorWorldX, devActorWorldY, devActorWorldZ]) {
    for (const type of ["input", "change"]) field.addEventListener(type, draw);
  }
  window.addEventListener("zorv-targets-changed", draw);
}
