/*
 * Works out which attributes get a fixed number from an item's class. An attribute names the
 * property it reads and the kind of item it reads it from; here the two are matched with the
 * properties listed under each class. Paths arrive in lower case, so the file's property names
 * have to be in lower case to match.
 */
import { recordOf } from "../../../../../shared/loose_values.ts";
import { className, propertyPath } from "./behaviors.ts";
import type { Definitions } from "./dumps.ts";

/** By an item's class and the attribute's key: what the class itself gives. */
export type ClassDefaults = ReadonlyMap<string, ReadonlyMap<string, number>>;

/** Which items' properties an attribute reads; those of "InventoryContextResolver" read every item's. */
const READERS: ReadonlyMap<string, string> = new Map([
  ["ShieldAttributeContextResolver", "Shield"],
  ["RepairKitContextResolver", "RepairKit"],
  ["EnhancementContextResolver", "Enhancement"],
]);

export function readClassDefaults(file: unknown, attributes: Definitions): ClassDefaults {
  const readers = [...attributes].map(([attribute, { value, context }]) => ({
    attribute,
    path: propertyPath(value),
    reader: className(recordOf(context).structtype),
  }));
  return new Map(
    Object.entries(recordOf(recordOf(file).classes)).map(([itemClass, properties]) => {
      const values = new Map(Object.entries(recordOf(properties)));
      // A shield's attribute gets nothing from the class "RepairKit", even if the property's name
      // is the same.
      const read = readers
        .filter(({ reader }) => reader === "InventoryContextResolver" || READERS.get(reader) === itemClass)
        .flatMap(({ attribute, path }): [string, number][] => {
          // The whole path is one key here, dots included; a value that is no number is left out.
          const value = values.get(path);
          return typeof value === "number" ? [[attribute, value]] : [];
        });
      return [itemClass, new Map(read)];
    }),
  );
}
