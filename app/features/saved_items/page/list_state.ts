import { stateSlice } from "../../../page/state.ts";
import { ALL_ITEMS, type SerialBookmark } from "../shared/index.ts";

/** What the player sees of his saved items, and what he has picked of them. */
export const listState = stateSlice({
  /** The folder in view. */
  bookmarkFilterGroup: ALL_ITEMS,
  /** Where new items go: the folder that was opened or made last. */
  bookmarkNextFolder: ALL_ITEMS,
  /** The items in view, in their order. */
  bookmarkVisibleRows: [] as readonly SerialBookmark[],
  bookmarkCheckedIds: new Set<string>() as ReadonlySet<string>,
  /** From where a Shift+click takes its range. */
  bookmarkSelectionAnchor: "",
  bookmarkMultiSelect: true,
  /** The item in the form; empty for a new one. */
  bookmarkActiveId: "",
});
