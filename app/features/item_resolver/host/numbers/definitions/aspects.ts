import { recordOf } from "../../../../../shared/loose_values.ts";
import { isRecord } from "../../../../../shared/plain_data.ts";
import { reference } from "../../game_data/references.ts";
import { isOn } from "../../game_data/values.ts";
import type { Definition, Definitions } from "../data/dumps.ts";
import { inherited } from "./inheritance.ts";

/** An aspect is one thing that a part does: a behaviour, effects on attributes, stat points, rows of the card. */
export function resolveAspect(aspect: unknown, aspects: Definitions): Definition {
  if (!isRecord(aspect)) throw new Error("Missing aspect definition");
  const complete = inherited(aspect, {
    find: (key) => aspects.get(key),
    parentOf: ({ parent }) => reference(parent, "inv_aspect"),
    cycle: "Aspect inheritance cycle",
    missing: "Missing inherited aspect",
  });
  return withTemplateTable(complete);
}

/** All effects of an aspect may read their values from one row, which the aspect names once. */
function withTemplateTable(aspect: Definition): Definition {
  const { modifiervalue } = recordOf(aspect.attributeeffecttemplate);
  const { datatablevalue: template } = recordOf(modifiervalue);
  if (!isOn(aspect.battributeeffecttemplateset) || !isRecord(template)) return aspect;
  return {
    ...aspect,
    attributeeffects: withTable(aspect.attributeeffects, template),
    usemodeattributeeffects: withTable(aspect.usemodeattributeeffects, template),
  };
}

function withTable(value: unknown, table: Definition): unknown {
  if (Array.isArray(value)) return value.map((inner) => withTable(inner, table));
  if (!isRecord(value)) return value;
  return Object.fromEntries(
    Object.entries(value).map(([key, inner]) => [
      key,
      key === "datatablevalue" && isRecord(inner) ? { ...inner, ...table } : withTable(inner, table),
    ]),
  );
}
