import { type ActionButton, wireActionButtons } from "../../../page/actions/action_buttons.ts";
import type { Question } from "../../../page/actions/dialogs.ts";
import { getValue } from "../../../page/controls/fields.ts";
import { setLine, setTextValue } from "../../../page/controls/lines.ts";
import { type ListRow, setRows } from "../../../page/controls/list_rows.ts";
import { elementGroup } from "../../../page/elements.ts";
import type { Payload } from "../../../page/game/bridge_action.ts";
import type { StatusView } from "../../../page/game/status_views.ts";
import type { LocationBookmark } from "../../../shared/bridge.ts";
import { recordOf, recordsOf, textOf } from "../../../shared/loose_values.ts";

const { locationBookmarkName, locationBookmarkList, locationBookmarkSummary } = elementGroup({
  locationBookmarkName: "input",
  locationBookmarkList: "select",
  locationBookmarkSummary: "p",
});

export const locationBookmarks: StatusView = {
  name: "locationBookmarks",
  part: ({ location_bookmarks }) => location_bookmarks,
  show({ location_bookmarks: bookmarks }) {
    if (Array.isArray(bookmarks)) showBookmarks(bookmarks);
  },
};

function showBookmarks(bookmarks: LocationBookmark[]): void {
  setRows(locationBookmarkList, bookmarkRows(bookmarks));
  setLine(locationBookmarkSummary, `Saved positions: ${bookmarks.length}`);
}

const WHOLE = { maximumFractionDigits: 0, useGrouping: false, signDisplay: "negative" } as const;

/** Players edit the file that holds them. */
const coordinate = (value: number): string =>
  Number.isFinite(value) ? value.toLocaleString("en", WHOLE) : "?";

/** One without a name could be neither gone to nor deleted. */
export const bookmarkRows = (bookmarks: LocationBookmark[]): ListRow[] =>
  recordsOf(bookmarks)
    .map(({ name, x, y, z }) => ({ name: textOf(name), place: [x, y, z].map(Number) }))
    .filter(({ name }) => name)
    .map(({ name, place }) => ({
      value: name,
      text: `${name}  (${place.map(coordinate).join(", ")})`,
    }));

const typedName = (): string => getValue(locationBookmarkName);
const selectedName = (): string => getValue(locationBookmarkList);

function showReply(reply: unknown): void {
  const { bookmarks } = recordOf(reply);
  if (Array.isArray(bookmarks)) showBookmarks(bookmarks);
}

const missing = (name: () => string, message: string) => () => (name() ? "" : message);

const common = { waitMs: 15_000, show: showReply };

const nameToSave = (): string => typedName() || selectedName();
const nameToFind = (): string => selectedName() || typedName();

const isSaved = (name: unknown): boolean =>
  [...locationBookmarkList.options].some(({ value }) => value === name);

/** Whoever goes to a place has its name in the text box as well, right beside "Save Here". */
function replaceQuestion({ bookmark_name: name }: Payload): Question | undefined {
  if (!isSaved(name)) return;
  return {
    title: "Replace saved position",
    text: `Replace the saved position “${name}” with the place where you are now?`,
    confirm: "Replace",
  };
}

const buttons: readonly ActionButton[] = [
  {
    ...common,
    button: "#locationBookmarkSaveBtn",
    action: "location_bookmark_save",
    payload: () => ({ bookmark_name: nameToSave() }),
    problem: missing(nameToSave, "Enter a bookmark name first."),
    question: replaceQuestion,
    once: true,
    pin: true,
  },
  {
    ...common,
    button: "#locationBookmarkGoBtn",
    action: "location_bookmark_go",
    payload: () => ({ bookmark_name: nameToFind() }),
    problem: missing(nameToFind, "Select a bookmark first."),
    pin: true,
  },
  {
    ...common,
    button: "#locationBookmarkDeleteBtn",
    action: "location_bookmark_delete",
    payload: () => ({ bookmark_name: nameToFind() }),
    problem: missing(nameToFind, "Select a bookmark first."),
    // Without the first one, the name in the text box would count.
    once: true,
  },
  { ...common, button: "#locationBookmarkRefreshBtn", action: "location_bookmark_list" },
];

export function wireLocationBookmarks(): void {
  wireActionButtons(buttons);
  locationBookmarkList.addEventListener("change", () => {
    if (selectedName()) setTextValue(locationBookmarkName, selectedName());
  });
  // There stands the name of the last position. What he types now is that of the next one.
  locationBookmarkName.addEventListener("click", () => {
    if (isSaved(typedName())) locationBookmarkName.select();
  });
}
