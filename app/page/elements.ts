/**
 * The page's elements by name. Each feature declares its own, and all of them stand in the one table `els`:
 *
 *     const partyEls = elementGroup({ targetSelect: "select", partyRows: "ul#party" });
 *
 * A name is the element's id, unless the declaration gives another one after "#". One that a layout may leave out has a
 * "?" behind its tag.
 */

type Tag = keyof HTMLElementTagNameMap;
type Declaration = Tag | `${Tag}?` | `${Tag}#${string}`;
type ElementOf<D> = D extends `${infer T extends Tag}#${string}`
  ? HTMLElementTagNameMap[T]
  : D extends `${infer T extends Tag}?`
    ? HTMLElementTagNameMap[T] | null
    : D extends Tag
      ? HTMLElementTagNameMap[D]
      : never;

export const els: Record<string, HTMLElement | null> = {};

/** What the features count on; a test holds the joined page against it. */
export const declaredElements: { id: string; tag: string }[] = [];

type Field = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;

/**
 * A form's fields, by the names that its record has for them: with "movement", `walkSpeed` is "movementWalkSpeed". So
 * the record's table is the form's as well, and one more field is a row there and its markup.
 */
export function fieldGroup<const Name extends string, Control extends Field = Field>(
  form: string,
  names: readonly Name[],
): Readonly<Record<Name, Control>> {
  const fields = names.map((name) => {
    const id = `${form}${name.charAt(0).toUpperCase()}${name.slice(1)}`;
    declaredElements.push({ id, tag: "input|select|textarea" });
    els[id] ??= globalThis.document?.getElementById(id) ?? null;
    return [name, els[id]];
  });
  return Object.fromEntries(fields);
}

export function elementGroup<const Group extends Readonly<Record<string, Declaration>>>(group: Group) {
  for (const [name, declaration] of Object.entries(group)) {
    const [tag = "", id = name] = declaration.replace("?", "").split("#");
    if (name in els) throw new Error(`Two features name an element "${name}"`);
    declaredElements.push({ id, tag });
    // Tests of plain rules import features where there is no page.
    els[name] = globalThis.document?.getElementById(id) ?? null;
  }
  return els as { [Name in keyof Group]: ElementOf<Group[Name]> };
}
