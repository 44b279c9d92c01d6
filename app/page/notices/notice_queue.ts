import { attempt } from "../attempt.ts";

/** Of those that wait, the first of these goes first. */
const ORDER = ["tour", "update", "failedUpdate", "sdk", "mod", "phone"] as const;

export type NoticeKind = (typeof ORDER)[number];

interface Notice {
  kind: NoticeKind;
  /**
   * Opens it, and settles once it is over. It may have waited for long: what it says is to be read only now, and where
   * there is nothing left to say, nothing opens, and it gives back false.
   */
  show(): unknown;
}

interface Surroundings {
  /** The player is doing something that this kind must not cover. */
  isBusy(kind: NoticeKind): boolean;
  /** Until it is worth another look. */
  pause(): Promise<unknown>;
  /** Of each kind one opens, as long as the page is there. */
  shown: NoticeKind[];
}

/** What opens by itself does so one after the other, and waits until the player has a moment. None gets lost. */
export function createNoticeQueue({ isBusy, pause, shown }: Surroundings) {
  const waiting: Notice[] = [];
  let holds = 0;
  let isRunning = false;
  let open: Notice | undefined;

  async function run(): Promise<void> {
    if (isRunning) return;
    isRunning = true;
    while (waiting.length) {
      await pause();
      const next = ORDER.flatMap((kind) => waiting.filter((notice) => notice.kind === kind))[0] as Notice;
      if (holds || isBusy(next.kind)) continue;
      waiting.splice(waiting.indexOf(next), 1);
      if (shown.includes(next.kind)) continue;
      shown.push(next.kind);
      open = next;
      const show = async () => {
        if ((await next.show()) === false || !open) shown.splice(shown.indexOf(next.kind), 1);
      };
      await attempt(`notice "${next.kind}" failed`, show, console.warn);
      open = undefined;
    }
    isRunning = false;
  }

  return {
    offer(notice: Notice): void {
      waiting.push(notice);
      void run();
    },
    /** The one that is open comes again: whoever asks for this closes it. False when there is none. */
    putOff(): boolean {
      if (!open) return false;
      waiting.push(open);
      open = undefined;
      return true;
    },
    /** Nothing opens by itself before this has settled. */
    hold(until: Promise<unknown>): void {
      holds++;
      const release = () => void holds--;
      until.then(release, release);
    },
  };
}
