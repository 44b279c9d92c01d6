import { parseForeignJson } from "../../../host/services/foreign_json.ts";
import { messageOf } from "../../../shared/errors.ts";
import { numberOf, textOf } from "../../../shared/loose_values.ts";
import { isRecord } from "../../../shared/plain_data.ts";
import type { CatalogFileReply, TutorialCopy } from "../shared/data_catalogs.ts";
import { readJson } from "./files.ts";
import { layoutRevision, resolveLocalCatalogPath, TUTORIAL_COPY, tutorialRevision } from "./local_copy.ts";
import type { CatalogPlaces } from "./places.ts";

const KIND = "json_copy";
const LAYOUTS = ["workspace", "classic"] as const;

export async function loadTutorialCopy(places: CatalogPlaces): Promise<CatalogFileReply<TutorialCopy>> {
  const { path, source } = await resolveLocalCatalogPath(places, TUTORIAL_COPY);
  if (!path) return { ok: false, source, message: `${TUTORIAL_COPY} not found.` };
  try {
    return { ok: true, source, path, data: normalizeTutorialCopy(await readJson(path)) };
  } catch (error) {
    return { ok: false, source, path, message: messageOf(error) };
  }
}

/** Whether the words in use are of a later state of the tours than these. Throws when these can't be read. */
export async function hasNewerTutorialCopy(places: CatalogPlaces, content: Buffer): Promise<boolean> {
  const revision = layoutRevision(parseForeignJson(content.toString()));
  const { path } = await resolveLocalCatalogPath(places, TUTORIAL_COPY);
  return path !== undefined && (await tutorialRevision(path)) > revision;
}

function normalizeTutorialCopy(raw: unknown): TutorialCopy {
  if (!isRecord(raw)) throw new Error(`${TUTORIAL_COPY} is not an object.`);
  const kind = textOf(raw.kind, KIND);
  if (kind !== KIND) throw new Error(`Unsupported tutorial copy kind: ${kind}`);
  return {
    schema_version: numberOf(raw.schema_version) || 1,
    kind,
    min_app_version: textOf(raw.min_app_version),
    layout: LAYOUTS.find((layout) => layout === raw.layout) ?? "",
    layout_revision: layoutRevision(raw),
    notes: textOf(raw.notes),
    tours: isRecord(raw.tours) ? raw.tours : {},
  };
}
