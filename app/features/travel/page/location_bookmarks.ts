import { type ActionButton, wireActionButtons } from "../../../page/actions/action_buttons.ts";
import { type runAction, toldIn } from "../../../page/actions/run_action.ts";
import { elementGroup } from "../../../page/elements.ts";
import { getValue } from "../../../page/fields.ts";
import { setLine, setTextValue } from "../../../page/lines.ts";
import { type ListRow, setRows } from "../../../page/list_rows.ts";
import type { StatusView } from "../../../page/status_views.ts";
import type { LocationBookmark } from "../../../shared/bridge.ts";
import { recordOf, recordsOf, textOf } from "../../../shared/loose_values.ts";

const { locationBookmarkName, locationBookmarkList, locationBookmarkSummary, travelOutput } = elementGroup({
  locationBookmarkName: "input",
  locationBookmarkList: "select",
  locationBookmarkSummary: "p",
  travelOutput: "pre",
});

export const locationBookmarks: StatusView = {
  name: "locationBookmarks",
  part: ({ location_bookmarks }) => location_bookmarks,
  show({ location_bookmarks: bookmarks }) {
    if (!Array.isArray(bookmarks)) return;
    setRows(locationBookmarkList, bookmarkRows(bookmarks));
    const kind = bookmarks.length > 0 ? "ok" : "warning";
    setLine(locationBookmarkSummary, `${bookmarks.length} XYZ bookmark(s)`, kind);
  },
};

const coordinate = new Intl.NumberFormat("en", {
  maximumFractionDigits: 0,
  useGrouping: false,
  signDisplay: "negative",
});

/** One without a name could be neither gone to nor deleted. */
export const bookmarkRows = (bookmarks: LocationBookmark[]): ListRow[] =>
  recordsOf(bookmarks)
    .map(({ name, x, y, z }) => ({ name: textOf(name), place: [x, y, z].map(Number) }))
    .filter(({ name }) => name)
    .map(({ name, place }) => ({
      value: name,
      text: `${name}  (${place.map((value) => coordinate.format(value)).join(", ")})`,
    }));

const typedName = (): string => getValue(locationBookmarkName);
const selectedName = (): string => getValue(locationBookmarkList);

const send = toldIn(locationBookmarkSummary, (reply) => {
  const { bookmarks } = recordOf(reply);
  if (Array.isArray(bookmarks)) setRows(locationBookmarkList, bookmarkRows(bookmarks));
});

const sendNamed =
  (missing: string): typeof runAction =>
  async (action, payload, ...rest) => {
    if (payload?.bookmark_name) return send(action, payload, ...rest);
    setLine(locationBookmarkSummary, missing, "warning");
    return { ok: false, message: missing };
  };

const common = { waitMs: 15_000, pane: travelOutput };

const forSelected = {
  ...common,
  payload: () => ({ bookmark_name: selectedName() || typedName() }),
  route: sendNamed("Select a bookmark first."),
};

const buttons: readonly ActionButton[] = [
  {
    ...common,
    button: "#locationBookmarkSaveBtn",
    action: "location_bookmark_save",
    payload: () => ({ bookmark_name: typedName() || selectedName() }),
    route: sendNamed("Enter a bookmark name first."),
    pin: true,
  },
  { ...forSelected, button: "#locationBookmarkGoBtn", action: "location_bookmark_go", pin: true },
  { ...forSelected, button: "#locationBookmarkDeleteBtn", action: "location_bookmark_delete" },
  { ...common, button: "#locationBookmarkRefreshBtn", action: "location_bookmark_list", route: send },
];

export function wireLocationBookmarks(): void {
  wireActionButtons(buttons);
  locationBookmarkList.addEventListener("change", () => {
    if (selectedName()) setTextValue(locationBookmarkName, selectedName());
  });
}
