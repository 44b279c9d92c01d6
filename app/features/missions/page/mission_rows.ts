/** Lists that are about one mission: its objectives, and from where it can be played again. */

import { type ListRow, setRows } from "../../../page/controls/list_rows.ts";

/** The game may number them anew: by its value alone, another one would stand chosen. */
const keyOf = ({ value, text }: HTMLOptionElement): string => `${value} ${text}`;

/**
 * Fills such a list. What stood chosen for its mission is chosen again, also after the mission could not be read for a
 * moment, which is told by leaving it out; else the first row is.
 */
export function missionRows(list: HTMLSelectElement) {
  let about: string | undefined;
  let chosen = "";
  return (rows: readonly ListRow[], mission: string | undefined): void => {
    const [row] = list.selectedOptions;
    if (row?.value) chosen = keyOf(row);
    if (mission !== undefined && mission !== about) chosen = "";
    about = mission ?? about;
    setRows(list, rows);
    const usable = Array.from(list.options).filter(({ disabled }) => !disabled);
    const next = usable.find((option) => keyOf(option) === chosen) ?? usable[0];
    // Chosen once more, it would be scrolled back to.
    if (next?.selected === false) next.selected = true;
  };
}
