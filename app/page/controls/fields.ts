/** Reads what the user has typed or chosen; a missing field reads as an empty one. */

type Field = string | Element | null;

export interface Bounds<Fallback = number> {
  min: number;
  max: number;
  /** Given back as it is when there is no number to read. */
  fallback: Fallback;
}

/** All that a form holds, by the names of its fields. */
export const valuesOf = <Name extends string>(fields: Readonly<Record<Name, Element>>) =>
  Object.fromEntries(
    Object.entries<Element>(fields).map(([name, field]) => [name, getValue(field)]),
  ) as Record<Name, string>;

export function getValue(field: Field): string {
  const element = typeof field === "string" ? document.getElementById(field) : field;
  const value = element && "value" in element ? element.value : "";
  return typeof value === "string" ? value.trim() : "";
}

/** People write "12 items", "3.9" and "1e6": the leading number counts. */
export const getInt = <Fallback>(field: Field, bounds: Bounds<Fallback>): number | Fallback =>
  within(Math.trunc(Number.parseFloat(getValue(field))), bounds);

export const getFloat = <Fallback>(field: Field, bounds: Bounds<Fallback>): number | Fallback =>
  within(Number.parseFloat(getValue(field)), bounds);

/** The field then shows the number that counts, where the user has typed another. */
const taking =
  (numberIn: typeof getInt<number>) =>
  (field: HTMLInputElement, bounds: Bounds): number => {
    const number = numberIn(field, bounds);
    field.value = String(number);
    return number;
  };

export const takeInt = taking(getInt);
export const takeFloat = taking(getFloat);

const within = <Fallback>(number: number, { min, max, fallback }: Bounds<Fallback>): number | Fallback =>
  Number.isFinite(number) ? Math.max(min, Math.min(max, number)) : fallback;

export const boolFromSelect = (field: Field): boolean => getValue(field).toLowerCase() === "true";
