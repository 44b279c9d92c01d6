import { readWholeText } from "../../../host/files/held_files.ts";
import { noneIfMissing } from "../../../shared/errors.ts";
import { recordOf, textOf } from "../../../shared/loose_values.ts";
import { catalogRows, type VazaridedRows } from "./roll_site_rows.ts";

export interface RollSitePlace {
  /** Its address. */
  site: string;
  /** Where its catalog is kept. */
  file: string;
}

/** Nothing when there is no copy that can be used. */
export async function readVazaridedCatalog({
  site,
  file,
}: RollSitePlace): Promise<VazaridedRows | undefined> {
  const text = await readWholeText(file).catch(noneIfMissing);
  try {
    const { snapshot, etag } = recordOf(JSON.parse(text ?? ""));
    return catalogRows(snapshot, textOf(etag), site);
  } catch {
    return undefined;
  }
}
