/** What the catalog knows of the actor that the player has selected. */

import { html, nothing, render } from "lit-html";
import { setLine } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { isRecord } from "../../../shared/plain_data.ts";
import type { FavoriteNotes } from "../../../shared/profile_stores.ts";
import type { Actor } from "../shared/known_actors.ts";
import { actorState, devActors } from "./actors.ts";
import { selectedActor } from "./selected_actor.ts";

const { devActorDetails, devActorDetailsNote } = elementGroup({
  devActorDetails: "dl",
  devActorDetailsNote: "p",
});

type Detail = [label: string, value: string];

/** The page's own words among the values; all others are data. */
const WORDS = {
  noCategory: "None in local catalog.",
  mapped: "Mapped display name",
  derived: "Generated from actor key fallback",
  known: "Actor key used for QLN_spawnai",
  unknown: "Not present in local All catalog.",
  missing: "Not available in catalog.",
  noFavorite: "Not saved in My Favorites.",
};
const isWord = (value: string): boolean => Object.values(WORDS).includes(value);

/** Lists and records on one line. */
function textOfDetail(value: unknown): string {
  if (Array.isArray(value)) return value.filter(Boolean).join(", ");
  if (!isRecord(value)) return String(value || "").trim();
  const fields = Object.entries(value).filter(([, part]) => part !== null && part !== "");
  return fields.map(([name, part]) => `${name}: ${part}`).join(" | ");
}

export function detailsOf(
  actor: Actor,
  source: string,
  isKnown: boolean,
  favorite: FavoriteNotes | undefined,
): Detail[] {
  const { key, displayName, categories, primaryCategory, metadata, spawn } = actor;
  const reference = metadata.reference_display_name;
  const boss = [
    metadata.is_boss && "Boss",
    metadata.is_true_boss && "True boss",
    metadata.true_boss_actor && `True-boss actor: ${metadata.true_boss_actor}`,
  ];
  const always: [string, unknown][] = [
    ["Display name", displayName || key],
    ["Actor key", key],
    ["Primary category", primaryCategory],
    [
      "Alternate categories",
      textOfDetail(categories.filter((category) => category !== primaryCategory)) || WORDS.noCategory,
    ],
    ["Display source", displayName ? WORDS.mapped : WORDS.derived],
    ["Runtime identifier", isKnown ? WORDS.known : WORDS.unknown],
    ["Catalog source", source],
  ];
  const ifSet: [string, unknown][] = [
    ["Loot reference name", reference !== displayName && reference],
    ["Display key", metadata.display_key],
    ["Boss metadata", actor.boss && boss.filter(Boolean).join(" | ")],
    ["Parent actor", metadata.parent_actor],
    ["Balance row", metadata.balance_row],
    ["Dedicated drop", metadata.dedicated_drop],
    ["Item pool lists", metadata.itempool_lists],
    ["AI path", metadata.ai_path],
    ["AI category", metadata.ai_category],
    ["Reference source file", metadata.source_file],
  ];
  const object: [string, unknown][] = [
    ["IO spawn label", spawn.label],
    ["IO source category", spawn.source_category],
    ["IO browser category", spawn.browser_category],
    ["IO catalog command", spawn.command],
    ["IO catalog source", spawn.source],
  ];
  const own: [string, unknown][] = [
    ["Reference favorite label", actor.referenceLabel],
    ["My Favorites", favorite ? `Saved as ${favorite.label || key}` : WORDS.noFavorite],
    ["My note", favorite?.note],
  ];
  const told = (details: [string, unknown][]) =>
    details.map(([label, value]): Detail => [label, textOfDetail(value)]);
  const isSet = ([, value]: Detail) => value !== "";
  return [
    ...told(always),
    ...told(ifSet).filter(isSet),
    ...(Object.keys(spawn).length ? told(object) : []),
    ...told(own).filter(isSet),
  ];
}

export function renderDevActorDetails(): void {
  const key = selectedActor();
  const { devActor, devActorExistsInCatalog } = devActors();
  const { devSpawnerCatalog: catalog, devSpawnerMyFavorites: favorites } = actorState;
  const details = key
    ? detailsOf(devActor(key), catalog?.source ?? "", devActorExistsInCatalog(key), favorites[key])
    : [];
  render(
    details.map(
      ([label, value]) => html`<dt>${label}</dt>
        <dd data-i18n-skip=${!value || isWord(value) || label === "My Favorites" ? nothing : ""}>${value || WORDS.missing}</dd>`,
    ),
    devActorDetails,
  );
  setLine(
    devActorDetailsNote,
    key
      ? "Notes come from the local actor list, not live game checks."
      : "Select an actor row to view local catalog details.",
  );
}
