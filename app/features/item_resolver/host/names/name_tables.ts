import { recordOf, recordsOf, textOf } from "../../../../shared/loose_values.ts";
import { isRecord } from "../../../../shared/plain_data.ts";
import { entriesOf, rowsOf } from "../game_data/dump_entries.ts";
import { stripUiStatFormatText } from "../game_data/localised_texts.ts";

/** The words of a table, by row and column. */
export type WordTable = ReadonlyMap<string, ReadonlyMap<string, string>>;

interface NamedTable {
  /** What the pattern's group caught. */
  caught: string;
  rows: { name: string; cells: [column: string, cell: unknown][] }[];
}

/** The game's data tables whose name fits the pattern. Rows and columns go by their names in lower case. */
export const tablesNamed = (tableDumps: readonly unknown[], pattern: RegExp): NamedTable[] =>
  tableDumps
    .flatMap((dump) => entriesOf(dump, "gbx_ue_data_table"))
    .flatMap(rowsOf)
    .flatMap(([key, table]) => {
      const { gbx_ue_data_table: name, data } = recordOf(table);
      const match = pattern.exec(textOf(name)) ?? pattern.exec(key);
      return match ? [{ caught: match[1] ?? "", rows: rowsIn(data) }] : [];
    });

const rowsIn = (data: unknown): NamedTable["rows"] =>
  recordsOf(data)
    // A content pack may only mention a row of the base game.
    .filter(({ row_value }) => isRecord(row_value))
    .map(({ row_name, row_value }) => ({
      name: textOf(row_name).toLowerCase(),
      cells: Object.entries(recordOf(row_value)).map(([column, cell]): [string, unknown] => [
        column.trim().toLowerCase(),
        cell,
      ]),
    }))
    .filter(({ name }) => name);

/** Several tables may add up to one; a later row takes the place of an earlier one. */
export const wordsIn = (tables: readonly NamedTable[]): WordTable =>
  new Map(
    tables
      .flatMap(({ rows }) => rows)
      .map(({ name, cells }) => {
        const words = cells.map(([column, cell]): [string, string] => [column, stripUiStatFormatText(cell)]);
        return [name, new Map(words.filter(([, word]) => word))];
      }),
  );
