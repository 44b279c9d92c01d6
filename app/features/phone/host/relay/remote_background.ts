import { setLoginItem } from "../../../../desktop/system/login_item.ts";
import { stayAvailable } from "../../../../desktop/system/stay_available.ts";
import type { TrayIcon } from "../../../../desktop/system/tray.ts";
import { IN_BACKGROUND } from "../../../../host/launch/command_line.ts";
import { log } from "../../../../host/log.ts";
import { messageOf } from "../../../../shared/errors.ts";
import { createJobQueue } from "../../../../shared/job_queue.ts";
import type { RemoteAfkInfo } from "../../shared/remote_afk.ts";

/** Where the program and its script are one file, both have the same path. */
const sameProgram = (...args: string[]): string[] => [
  ...new Set([process.execPath, process.argv[1] ?? process.execPath]),
  ...args,
];

interface BackgroundOptions {
  packaged: boolean;
  /** The path of the icon. */
  picture: string;
  /** In the user's language. */
  say(text: string): string;
  show(): Promise<void>;
  disable(): Promise<unknown>;
  quit(): void;
}

/** While a phone may want something at any time, the application is there: also at night, and after a restart. */
export function createRemoteBackground({ packaged, picture, say, show, disable, quit }: BackgroundOptions) {
  /** There is one exactly while remote access is on. */
  let endStay: (() => Promise<void>) | undefined;
  /** Switched on and off at once, it would otherwise be left as the slower one of two programs has it. */
  const inTurn = createJobQueue(1);

  const warn = (what: string) => (error: unknown) => log(`${what}: ${messageOf(error)}`);
  const open = () => void show().catch(warn("The window can't be shown"));
  const icon = (): TrayIcon => ({
    title: say("Brassfern — Remote AFK"),
    picture,
    menu: [
      { label: say("Open Brassfern"), run: open },
      {
        label: say("Disable remote access"),
        run() {
          // There the user reads how it went.
          open();
          void disable().catch(warn("Remote access can't be disabled"));
        },
      },
      { label: say("Quit (remote unavailable until next launch)"), run: quit },
    ],
  });
  const stay = () => {
    endStay = stayAvailable(icon(), warn("There is no icon in the tray"));
  };

  async function end(): Promise<void> {
    const stayed = endStay?.();
    endStay = undefined;
    await stayed;
  }

  return {
    update({ enabled }: RemoteAfkInfo): void {
      if (enabled === Boolean(endStay)) return;
      if (packaged) {
        const item = { name: "ZORVRemoteAFK", command: sameProgram(IN_BACKGROUND) };
        inTurn(() => setLoginItem(item, enabled)).catch(warn("The start at sign-in can't be changed"));
      }
      if (enabled) stay();
      else void end();
    },
    /** The icon says the same in another language. */
    renew(): void {
      if (!endStay) return;
      void end();
      stay();
    },
    /** For this time: the next start finds remote access as it is. */
    end,
  };
}
