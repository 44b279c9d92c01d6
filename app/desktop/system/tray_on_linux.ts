import { basename, dirname, extname } from "node:path";
import type { Bus } from "./dbus/bus.ts";
import type { Typed } from "./dbus/messages.ts";
import type { Variant } from "./dbus/values.ts";
import type { TrayIcon } from "./tray.ts";

const ITEM = "org.kde.StatusNotifierItem";
const WATCHER = "org.kde.StatusNotifierWatcher";
const MENU = "com.canonical.dbusmenu";
const ITEM_PATH = "/StatusNotifierItem";
const MENU_PATH = "/MenuBar";

/** The menu as a whole; its items count from 1. */
const ROOT = 0;

type MenuItem = [id: number, properties: Record<string, Variant>];

/** The desktop's panel draws the icon and its menu, and tells us what was clicked. */
export async function showOnPanel(bus: Bus, { title, picture, menu }: TrayIcon): Promise<void> {
  const [open] = menu;
  const items = menu.map(({ label }, index): MenuItem => [index + 1, { label: ["s", label] }]);
  const root: MenuItem = [ROOT, { "children-display": ["s", "submenu"] }];
  const run = (id: number, event: string) => void (event === "clicked" && menu[id - 1]?.run());
  const openWindow = () => void open?.run();
  const nothing = () => undefined;

  bus.serve(ITEM_PATH, {
    [ITEM]: {
      properties: {
        Category: ["s", "ApplicationStatus"],
        Id: ["s", "brassfern"],
        Title: ["s", title],
        Status: ["s", "Active"],
        WindowId: ["i", 0],
        IconName: ["s", basename(picture, extname(picture))],
        IconThemePath: ["s", dirname(picture)],
        ToolTip: ["(sa(iiay)ss)", ["", [], title, ""]],
        ItemIsMenu: ["b", false],
        Menu: ["o", MENU_PATH],
      },
      methods: { Activate: openWindow, SecondaryActivate: openWindow, ContextMenu: nothing, Scroll: nothing },
    },
  });
  bus.serve(MENU_PATH, {
    [MENU]: {
      properties: {
        Version: ["u", 3],
        TextDirection: ["s", "ltr"],
        Status: ["s", "normal"],
        IconThemePath: ["as", []],
      },
      methods: {
        GetLayout(parent: number): Typed {
          const [id, properties] = [root, ...items][parent] ?? root;
          const children = id === ROOT ? items.map((item): Variant => ["(ia{sv}av)", [...item, []]]) : [];
          return ["u(ia{sv}av)", 1, [id, properties, children]];
        },
        GetGroupProperties: (ids: number[]): Typed => [
          "a(ia{sv})",
          [root, ...items].filter(([id]) => ids.length === 0 || ids.includes(id)),
        ],
        GetProperty: (id: number, name: string): Typed => ["v", [root, ...items][id]?.[1][name]],
        Event: run,
        EventGroup(events: [number, string][]): Typed {
          for (const event of events) run(...event);
          return ["ai", []];
        },
        AboutToShow: (): Typed => ["b", false],
        AboutToShowGroup: (): Typed => ["aiai", [], []],
      },
    },
  });

  const name = `${ITEM}-${process.pid}-1`;
  await bus.takeName(name);
  const watcher = { to: WATCHER, path: "/StatusNotifierWatcher", api: WATCHER };
  const register = () => bus.call({ ...watcher, member: "RegisterStatusNotifierItem" }, "s", name);
  // At the start of a session, or after a crash, the panel comes later than we do.
  await bus.onArrival(WATCHER, () => void register().catch(() => {}));
  await register();
}
