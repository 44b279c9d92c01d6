import { spawn } from "node:child_process";
import { once } from "node:events";
import { join } from "node:path";
import { after } from "node:test";
import { findCommand } from "../app/desktop/system/commands.ts";
import { connectSessionBus } from "../app/desktop/system/dbus/bus.ts";
import { thisMachine } from "../app/desktop/system/machine.ts";
import { temporaryFolder } from "./temporary_folder.ts";
import { until } from "./until.ts";

const machine = thisMachine();
const daemon = machine.platform === "linux" ? findCommand("dbus-daemon", machine) : undefined;

/** Why a test can't have a desktop here, for its `skip`. */
export const noDesktop = !daemon && "this machine has not what the programs of a Linux desktop talk over";

const WATCHER = "org.kde.StatusNotifierWatcher";
const MENU = "com.canonical.dbusmenu";
const SLEEP = "org.freedesktop.PowerManagement";

/** The session of a user who has just signed in: there is no panel yet. */
export async function startDesktop() {
  const address = `--address=unix:path=${join(temporaryFolder(), "bus%2c1")}`;
  const child = spawn(daemon ?? "", ["--session", "--nofork", "--print-address", address]);
  after(() => child.kill());
  const [said] = await once(child.stdout, "data");
  const env = { DBUS_SESSION_BUS_ADDRESS: String(said).trim() };

  return {
    env,
    /** What has the tray, and puts the computer to sleep. */
    async startPanel() {
      const bus = await connectSessionBus({ env });
      const icons: string[] = [];
      const reasonsNotToSleep: unknown[] = [];
      bus.serve("/StatusNotifierWatcher", {
        [WATCHER]: {
          properties: {},
          methods: { RegisterStatusNotifierItem: (name: string) => void icons.push(name) },
        },
      });
      bus.serve("/org/freedesktop/PowerManagement/Inhibit", {
        [`${SLEEP}.Inhibit`]: {
          properties: {},
          methods: {
            Inhibit(_program: string, reason: string) {
              reasonsNotToSleep.push(reason);
              return ["u", reasonsNotToSleep.length];
            },
          },
        },
      });
      await bus.takeName(SLEEP);
      await bus.takeName(WATCHER);

      const icon = () => ({ to: icons.at(-1) ?? "" });
      const properties = async () => {
        const address = {
          path: "/StatusNotifierItem",
          api: "org.freedesktop.DBus.Properties",
          member: "GetAll",
        };
        const [shown] = await bus.call({ ...icon(), ...address }, "s", "org.kde.StatusNotifierItem");
        return shown as Record<string, unknown>;
      };
      const menu = async () => ({ ...icon(), path: String((await properties()).Menu), api: MENU });
      /** Fails while the last icon is still that of a program which has ended. */
      const readMenu = async (): Promise<string[]> => {
        const [, layout] = await bus.call({ ...(await menu()), member: "GetLayout" }, "iias", 0, -1, []);
        const [, , items] = layout as [number, object, [number, { label: string }][]];
        return items.map(([, { label }]) => label);
      };
      return {
        bus,
        icon,
        properties,
        reasonsNotToSleep,
        hasIcon: () => until("the panel has the icon", () => icons.length > 0),
        iconGoes: () =>
          until("the icon has gone", () =>
            properties().then(
              () => false,
              () => true,
            ),
          ),
        menuItems: () => until("the icon has its menu", () => readMenu().catch(() => undefined)),
        async choose(label: string): Promise<void> {
          const id = 1 + (await this.menuItems()).indexOf(label);
          const happens = (event: string) => ["isvu", id, event, ["s", ""], 0] as const;
          const event = { ...(await menu()), member: "Event" };
          await bus.call(event, ...happens("hovered"));
          await bus.call(event, ...happens("clicked"));
        },
      };
    },
  };
}
