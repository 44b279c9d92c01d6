import type { LocationBookmark } from "../../app/shared/bridge.ts";
import type { Feature } from "../feature.ts";

const CAMP: LocationBookmark = { name: "Camp", x: -8412.5, y: 2210.4, z: 96 };

const start = () => ({
  /** Where the host stands. */
  position: { x: 1204.6, y: -318.2, z: 41.5 },
  location_bookmarks: [CAMP],
});

type State = ReturnType<typeof start>;

function find({ location_bookmarks }: State, name: unknown): LocationBookmark {
  const found = location_bookmarks.find((bookmark) => bookmark.name === name);
  if (!found) throw new Error(`No position is saved as "${name}".`);
  return found;
}

const without = ({ location_bookmarks }: State, name: unknown) =>
  location_bookmarks.filter((bookmark) => bookmark.name !== name);

export const locations = {
  start,

  status: ({ location_bookmarks }) => ({ location_bookmarks }),

  actions: {
    location_bookmark_list: ({ location_bookmarks: bookmarks }) => ({
      message: `${bookmarks.length} position(s) saved.`,
      bookmarks,
    }),

    location_bookmark_save(state, { bookmark_name }) {
      const name = String(bookmark_name ?? "").trim();
      if (!name) throw new Error("The position needs a name.");
      state.location_bookmarks = [...without(state, name), { name, ...state.position }];
      return { message: `Saved "${name}".`, bookmarks: state.location_bookmarks };
    },

    location_bookmark_go(state, { bookmark_name }) {
      const { name, x, y, z } = find(state, bookmark_name);
      state.position = { x, y, z };
      return { message: `You are at "${name}".` };
    },

    location_bookmark_delete(state, { bookmark_name }) {
      const { name } = find(state, bookmark_name);
      state.location_bookmarks = without(state, name);
      return { message: `Deleted "${name}".`, bookmarks: state.location_bookmarks };
    },
  },
} satisfies Feature<State>;
