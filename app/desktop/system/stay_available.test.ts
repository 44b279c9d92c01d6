import assert from "node:assert/strict";
import { spawn } from "node:child_process";
import { once } from "node:events";
import { join } from "node:path";
import { after, test } from "node:test";
import { temporaryFolder } from "../../../test/temporary_folder.ts";
import { until } from "../../../test/until.ts";
import { findCommand } from "./commands.ts";
import { type Bus, connectSessionBus } from "./dbus/bus.ts";
import { thisMachine } from "./machine.ts";
import { stayAvailable } from "./stay_available.ts";

const machine = thisMachine();
const daemon = machine.platform === "linux" ? findCommand("dbus-daemon", machine) : undefined;
const skip = !daemon && "this machine has no bus of a Linux desktop";

/** A user's session, with a bus of its own. */
async function startSession() {
  const address = `unix:path=${join(temporaryFolder(), "bus,1")}`;
  const child = spawn(daemon ?? "", [
    "--session",
    "--nofork",
    "--print-address",
    `--address=${address.replace(",", "%2c")}`,
  ]);
  after(() => child.kill());
  const [said] = await once(child.stdout, "data");
  return { ...machine, env: { DBUS_SESSION_BUS_ADDRESS: String(said).trim() } };
}

const ITEM = "org.kde.StatusNotifierItem";
const WATCHER = "org.kde.StatusNotifierWatcher";
const MENU = "com.canonical.dbusmenu";
const PROPERTIES = "org.freedesktop.DBus.Properties";

/** The part of a desktop that has a tray, and puts the computer to sleep. */
async function startPanel(bus: Bus) {
  const seen = { items: [] as string[], reasons: [] as unknown[][] };
  bus.serve("/StatusNotifierWatcher", {
    [WATCHER]: {
      properties: {},
      methods: { RegisterStatusNotifierItem: (name: string) => void seen.items.push(name) },
    },
  });
  bus.serve("/org/freedesktop/PowerManagement/Inhibit", {
    "org.freedesktop.PowerManagement.Inhibit": {
      properties: {},
      methods: {
        Inhibit(...reason: unknown[]) {
          seen.reasons.push(reason);
          return ["u", 7];
        },
      },
    },
  });
  await bus.takeName("org.freedesktop.PowerManagement");
  await bus.takeName(WATCHER);
  return seen;
}

test("the desktop's panel shows the icon and its menu, and the computer stays awake, until that ends", {
  skip,
}, async () => {
  const session = await startSession();
  const panel = await connectSessionBus(session);
  const { items, reasons } = await startPanel(panel);
  const clicked: string[] = [];
  const entry = (label: string) => ({ label, run: () => void clicked.push(label) });
  const icon = { title: "Söhne", picture: "/pictures/logo.png", menu: [entry("Open"), entry("Quit")] };
  const end = stayAvailable(icon, assert.ifError, session);
  await until("the panel has the icon and knows why not to sleep", () => items.length && reasons.length);
  assert.deepEqual(reasons, [["brassfern", "Söhne"]]);

  const [to = ""] = items;
  const item = { to, path: "/StatusNotifierItem" };
  const [shown] = (await panel.call({ ...item, api: PROPERTIES, member: "GetAll" }, "s", ITEM)) as [
    Record<string, unknown>,
  ];
  assert.deepEqual(
    [shown.Title, shown.IconThemePath, shown.IconName, shown.Status],
    ["Söhne", "/pictures", "logo", "Active"],
  );
  const menu = { to, path: String(shown.Menu), api: MENU };
  const [, layout] = await panel.call({ ...menu, member: "GetLayout" }, "iias", 0, -1, []);
  assert.deepEqual(layout, [
    0,
    { "children-display": "submenu" },
    [
      [1, { label: "Open" }, []],
      [2, { label: "Quit" }, []],
    ],
  ]);
  await panel.call({ ...menu, member: "Event" }, "isvu", 2, "hovered", ["i", 0], 0);
  await panel.call({ ...menu, member: "Event" }, "isvu", 2, "clicked", ["s", ""], 0);
  await panel.call({ ...item, api: ITEM, member: "Activate" }, "ii", 10, 10);
  assert.deepEqual(clicked, ["Quit", "Open"]);
  await assert.rejects(
    panel.call({ ...item, api: ITEM, member: "Explode" }),
    /has no org.kde.StatusNotifierItem.Explode/,
  );

  end();
  await until("the icon has gone", () =>
    panel.call({ ...item, api: PROPERTIES, member: "GetAll" }, "s", ITEM).then(
      () => false,
      () => true,
    ),
  );
  panel.close();
});

test("a panel that comes later still gets the icon", { skip }, async () => {
  const session = await startSession();
  const end = stayAvailable({ title: "", picture: "", menu: [] }, assert.ifError, session);
  const early = await connectSessionBus(session);
  const { items } = await startPanel(early);
  await until("it has the icon", () => items.length);
  early.close();
  const late = await connectSessionBus(session);
  const next = await startPanel(late);
  await until("the next panel has it as well", () => next.items.length);
  end();
  late.close();
});

test("where there is no desktop, the caller hears of it", async () => {
  const env = { DBUS_SESSION_BUS_ADDRESS: "unix:path=/nowhere" };
  const error = await new Promise((failed) => {
    const end = stayAvailable({ title: "", picture: "", menu: [] }, failed, {
      ...machine,
      platform: "linux",
      env,
    });
    end();
  });
  assert.match(String(error), /ENOENT|EACCES/);
});
