/** The smallest of the data catalogs. */

import { inventedItems } from "../../practice/services/invented_items.ts";

/** The words of the tours as they are: a later copy may correct them. */
export const tutorialCopy = {
  schema_version: 1,
  kind: "json_copy",
  layout: "workspace",
  layout_revision: 2,
  notes: "Titles and texts for steps of the tours, by the step's index.",
  tours: { main: [], layout: [] },
};

const SHINY = ["Thornwick", "Sunspill"];

export const shinySerials = inventedItems
  .filter(({ name }) => SHINY.includes(name))
  .map(({ name, serial }) => ({ name, serial }));
