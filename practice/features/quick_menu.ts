/*
 * Holds the Quick Menu: its pages of slots, its settings and the catalog of commands that may be
 * put on a slot. The catalog is built once from the commands the game knows, and assigning a slot
 * is checked against it. The actions hand their new pages to change, which merges them into the
 * layout and counts the revision up.
 */
import type { Feature, Setup } from "../feature.ts";

type Slot = { action: string; label_mode: unknown; custom_label: unknown; payload: unknown } | null;

interface Layout {
  pages: Slot[][];
  /** The page in view, its modes and its modules, which come and go as they are. */
  [setting: string]: unknown;
}

const PAGES = 5;
const SLOTS = 21;

/**
 * The fill matters: a bare Array(21) has holes that read as undefined, and assigning takes
 * undefined for a slot outside the page.
 */
const emptyPage = (): Slot[] => Array(SLOTS).fill(null);

/** What a desktop alone asks for makes no sense on a key in the game. */
const FOR_DESKTOPS =
  /^(quick_menu|read|mission|full_progress)_|^(set_target_player|farming_lab|hoard_set_plan)$|^auto_inventory_sizes$|_(status|cancel|list|catalog|preview)$/;

/**
 * "open_bank" becomes "Open Bank": the underscore turns into a space, while the empty gap at the
 * start adds none.
 */
const titleOf = (action: string): string =>
  action.replace(/(^|_)(.)/g, (_all, gap, letter) => (gap && " ") + letter.toUpperCase());

function start({ commands }: Setup) {
  // "black_market_status" drops out by its ending, "open_bank" stays.
  const assignable = commands.filter((action) => !FOR_DESKTOPS.test(action));
  const entryOf = (action: string) => ({ basic: titleOf(action), aliases: [] as string[], assignable: true });
  const layout: Layout = {
    pages: Array.from({ length: PAGES }, emptyPage),
    page: 0,
    edit_mode: false,
    drop_lock: false,
    chrome: { rarity_panel_equipped: false },
  };
  return {
    quick_menu: {
      ok: true,
      revision: 1,
      layout,
      catalog: Object.fromEntries(assignable.map((action) => [action, entryOf(action)])),
      assignable_actions: assignable,
      limits: { max_pages: PAGES, slots_per_page: SLOTS, grid_cols: 3 },
    },
  };
}

type State = ReturnType<typeof start>;

/**
 * Settings that the part does not name keep their values. The layout is replaced by a new object,
 * and the revision goes from 1 to 2 with the first change.
 */
function change({ quick_menu }: State, part: Layout) {
  quick_menu.layout = { ...quick_menu.layout, ...part };
  quick_menu.revision += 1;
  return { message: "Quick Menu changed.", layout: quick_menu.layout, revision: quick_menu.revision };
}

export const quickMenu = {
  start,

  actions: {
    quick_menu_assign_slot(state, { page, slot, action, label_mode, custom_label, command_payload }) {
      const { layout, catalog } = state.quick_menu;
      const slots = layout.pages[Number(page)];
      // An empty slot is null; what is undefined lies outside.
      if (slots?.[Number(slot)] === undefined) throw new Error("The Quick Menu has no such slot.");
      const name = String(action ?? "");
      if (name && !catalog[name]) throw new Error(`"${name}" cannot go into the Quick Menu.`);

      const content = name ? { action: name, label_mode, custom_label, payload: command_payload } : null;
      // Both arrays are copied, not altered. The check above has to come first, since with()
      // counts -1 from the end and takes NaN for 0, where plain indexing finds nothing. An empty
      // action puts null here and so clears the slot.
      return change(state, { pages: layout.pages.with(Number(page), slots.with(Number(slot), content)) });
    },

    quick_menu_clear_page(state, { page }) {
      const { pages } = state.quick_menu.layout;
      if (!pages[Number(page)]) throw new Error("The Quick Menu has no such page.");
      return change(state, { pages: pages.with(Number(page), emptyPage()) });
    },

    quick_menu_set_layout(state, { pages, ...settings }) {
      if (!Array.isArray(pages)) throw new Error("This is no Quick Menu layout.");
      return change(state, { pages, ...settings });
    },
  },
} satisfies Feature<State>;
