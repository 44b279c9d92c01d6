/*
 * Turns raw table records into nested maps of numbers and looks up single cells in them.
 * loadDatatables lays each named row over the defaults of its table's row structure, and
 * getDatatableCell later follows a reference through table, row and column. The two meet because
 * both put row and column names in lower case and can shorten column names with columnKey. Table
 * names are kept as given on loading, so the keys passed in must already be in lower case.
 */
import { recordOf, recordsOf, textOf } from "../../../../../shared/loose_values.ts";
import { parseNum } from "../../game_data/values.ts";
import type { Definition, Definitions } from "./dumps.ts";

type Cells = ReadonlyMap<string, number>;

/** The cells that hold numbers, by table, row and column; all names are in lower case. */
export type DataTables = ReadonlyMap<string, ReadonlyMap<string, Cells>>;

/** The engine adds a number and a hash to some columns' names. */
const columnKey = (name: string): string => {
  const key = name.trim().toLowerCase();
  // "Width_2_" followed by 32 hex digits becomes "width". A name that is nothing but such an
  // ending is kept whole, so that no column gets an empty key.
  return key.replace(/_\d+_[0-9a-f]{32}$/, "") || key;
};

const numbersIn = (columns: unknown): [column: string, value: number][] =>
  Object.entries(recordOf(columns)).flatMap(([column, cell]) => {
    const value = parseNum(cell);
    return value === null ? [] : [[columnKey(column), value]];
  });

/** The dumps leave out what equals the default of a table's row structure. */
export function loadDatatables(tables: Definitions, rowDefaults: unknown): DataTables {
  const { definitions: structures } = recordOf(rowDefaults);
  return new Map(
    [...tables].map(([name, table]) => {
      const structure = recordOf(structures)[textOf(table.row_struct).toLowerCase()];
      return [name, rowsOfTable(table, recordOf(structure))];
    }),
  );
}

function rowsOfTable({ data }: Definition, structure: Definition): ReadonlyMap<string, Cells> {
  const defaults = numbersIn(structure.defaults);
  const floats = recordsOf(structure.properties)
    .filter(({ Type }) => Type === "FloatProperty")
    .map(({ Name }) => columnKey(textOf(Name)));
  const rows = recordsOf(data).filter(({ row_name }) => textOf(row_name));
  return new Map(
    rows.map(({ row_name, row_value }) => {
      // Later entries win, so a row's own number replaces the default of the same shortened name.
      const cells = new Map([...defaults, ...numbersIn(row_value)]);
      for (const column of floats) {
        const value = cells.get(column);
        // Float columns are rounded to single precision, so 0.1 becomes 0.10000000149011612; other
        // columns keep the parsed value.
        if (value !== undefined) cells.set(column, Math.fround(value));
      }
      return [textOf(row_name).toLowerCase(), cells];
    }),
  );
}

export const normalizeDatatableName = (table: unknown): string =>
  textOf(table)
    .replace(/^gbx_ue_data_table'/i, "")
    .replace(/'$/, "")
    .trim();

/** What a reference of the form {datatable, rowname, columnname} points to. */
export function getDatatableCell(tables: DataTables, reference: Definition): number | null {
  const table = tables.get(normalizeDatatableName(reference.datatable).toLowerCase());
  const cells = table?.get(textOf(reference.rowname).toLowerCase());
  if (!cells) return null;
  const column = textOf(reference.columnname).toLowerCase();
  // Without a column the reference is clear only if the row has a single number, and filled-in
  // defaults count towards that.
  if (!column || column === "none") return cells.size === 1 ? ([...cells.values()][0] ?? null) : null;
  // From the strictest match to the loosest: "width" finds "width_max" only if there is no "width"
  // itself.
  return cells.get(column) ?? cells.get(columnKey(column)) ?? cellThatBegins(cells, column);
}

function cellThatBegins(cells: Cells, column: string): number | null {
  const beginnings = [`${column}_`, `${columnKey(column)}_`];
  return [...cells].find(([name]) => beginnings.some((beginning) => name.startsWith(beginning)))?.[1] ?? null;
}
