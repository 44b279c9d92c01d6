import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import { messageOf } from "../../../shared/errors.ts";
import { recordOf, textOf } from "../../../shared/loose_values.ts";
import { madeOnce } from "../../../shared/made_once.ts";
import { jobKinds } from "../../missions/shared/index.ts";
import type { ReplayCapture } from "../shared/game_commands.ts";
import { fogModes } from "../shared/replay_spec.ts";
import type { ReplayBookmark, SaveReplayReply } from "../shared/save_replay.ts";
import { advance, noteFailure, type ReplayTools } from "./advance.ts";
import type { ReplayBookmarks } from "./bookmarks.ts";
import { createGameLink, type RequestSaveReplay } from "./game_link.ts";
import { createJournal } from "./journal.ts";
import { createKeptSaves } from "./kept_saves.ts";
import { newReplayId } from "./replay_id.ts";
import { backupOf, isOver, type ReplayRun } from "./replay_run.ts";
import { LOAD_ORIGINAL, phaseTexts, viewOf } from "./replay_view.ts";
import type { SaveAccess } from "./save_access.ts";
import { createSaveTransaction } from "./save_transaction.ts";
import { acceptedBy } from "./settle_pending.ts";

interface SaveReplayOptions {
  /** Holds the journal, a folder for each run with its backups, and the bookmarks. */
  storage: string;
  saves: SaveAccess;
  request: RequestSaveReplay;
  bookmarks(capture: () => Promise<ReplayCapture>): ReplayBookmarks;
  now?: () => number;
  wait?: (milliseconds: number) => Promise<unknown>;
}

type Payload = Readonly<Record<string, unknown>>;

export type SaveReplayService = ReturnType<typeof createSaveReplayService>;

/** Brings a character back to a point of a mission, by way of his save. The run goes on in small steps. */
export function createSaveReplayService({
  storage,
  saves,
  request,
  bookmarks: createBookmarks,
  now = Date.now,
  wait = sleep,
}: SaveReplayOptions) {
  const journal = createJournal(join(storage, "active.json"), now);
  const game = createGameLink(request, journal);
  const kept = createKeptSaves(join(storage, "runs"));
  const transaction = createSaveTransaction({ journal, game, saves, kept, wait, now });
  const tools: ReplayTools = { journal, game, saves, transaction, now };
  const bookmarks = createBookmarks(() => game.ask("capture", {}));
  const view = () => viewOf(journal.run, journal.problem);

  /** As the host has found them: the page asks all the time. */
  const wereClosed = madeOnce(() => saves.areClosed().catch(() => false));

  async function load(): Promise<void> {
    await kept.load();
    await journal.load();
    const backup = journal.run && backupOf(journal.run);
    // Not every journal was written with a record beside its backup.
    if (backup && !kept.has(backup)) await kept.note(backup);
  }

  function expectNoRun(complaint: string): void {
    if (journal.run && !isOver(journal.run)) throw new Error(complaint);
  }

  async function expectOpenSaves(): Promise<void> {
    if (await saves.areClosed()) {
      throw new Error(
        "This build can't open the game's encrypted saves. Choose \"Live reset\" as the replay method.",
      );
    }
  }

  /** It would go on with the character that is loaded meanwhile. A phone that begins a replay does not know of it. */
  async function expectNoOtherRun(): Promise<void> {
    const { objective } = jobKinds;
    const isRunning = async (kind: typeof objective): Promise<boolean> => {
      const { state, coordinated, unanswered } = await request(kind.status).catch(
        (): Payload => ({ unanswered: true }),
      );
      if (unanswered) throw new Error("The game has not told whether another mission run is open. Try again");
      // An objective that no page moves on is the game's own, and takes but a moment.
      return state === "running" && (coordinated === true || kind !== objective);
    };
    const running = await Promise.all(Object.values(jobKinds).map(isRunning));
    if (running.includes(true)) throw new Error("Finish or stop the other mission run first");
  }

  async function start(payload: Payload, bookmark?: ReplayBookmark): Promise<SaveReplayReply> {
    expectNoRun("An earlier replay needs inspection or closure");
    transaction.isGivenUp = false;
    if (payload.acknowledge_shared_progress !== true) throw new Error("Acknowledge replay changes first");
    const fogMode = fogModes.find((mode) => mode === (payload.fog_mode ?? "leave"));
    if (!fogMode) throw new Error("Choose leave, clear or restore for map fog");
    await expectOpenSaves();
    await expectNoOtherRun();
    const { mission, checkpoint } = bookmark
      ? { mission: bookmark.spec.mission, checkpoint: bookmark.spec.section.checkpoint }
      : (payload as Pick<ReplayRun, "mission" | "checkpoint">);
    const run: ReplayRun = {
      id: newReplayId(),
      mission,
      checkpoint,
      phase: "starting",
      since: now(),
      error: null,
      pending: null,
      ...(bookmark && { bookmark }),
      automatic: payload.automatic === true,
      fogMode,
    };
    if (await begin(run)) await advance(tools);
    return view();
  }

  /** Whether the game has taken the run up. */
  async function begin(run: ReplayRun): Promise<boolean> {
    const { mission, checkpoint, bookmark } = run;
    const payload = {
      mission,
      checkpoint,
      acknowledge_shared_progress: true as const,
      ...(bookmark && { bookmark_spec: bookmark.spec }),
    };
    const rules = bookmark ? {} : { force_travel: true };
    try {
      await game.sendOnce(run, { name: "begin", payload, next: "open_other" }, (reply) =>
        acceptedBy(run, reply, rules),
      );
      return true;
    } catch (error) {
      // Nothing was begun: the run could not even be written down.
      if (journal.run?.id !== run.id) throw error;
      const message = messageOf(error);
      if (message.startsWith("Save-backed replay is paused for Steam game 1.11")) {
        await journal.enter("failed", { error: message, closed: true, pending: null });
      } else await noteFailure(tools, error);
      return false;
    }
  }

  /** The game lets go of the run. Gives the character that is loaded by then. */
  async function release(): Promise<string | undefined> {
    // Whether it has, its status tells.
    await game.ask("close", {}).catch(() => {});
    const { lease, guid } = await game.ask("status", {});
    if (lease && lease === journal.run?.id) {
      throw new Error("Replay controls are still held; check progress before closing again");
    }
    return guid;
  }

  async function stop(): Promise<SaveReplayReply> {
    if (!journal.run) return view();
    const { guid } = journal.run;
    const isOther = (await release()) !== guid && guid !== undefined;
    // The next replay would be that one's.
    const error = isOther ? `${phaseTexts.stopped} ${LOAD_ORIGINAL}` : null;
    await journal.enter("stopped", { closed: true, pending: null, error });
    transaction.isGivenUp = false;
    return view();
  }

  async function endRestored(): Promise<void> {
    // The record of the last run may be lost.
    if (!journal.run) return;
    if (!isOver(journal.run)) await release();
    await journal.enter("restored", { closed: true, pending: null });
  }

  /** All load the journal first, and run one at a time. */
  const operations: Readonly<Record<string, (payload: Payload) => Promise<SaveReplayReply>>> = {
    start: (payload) => start(payload),

    async advance() {
      // The game had not heard of that.
      if (transaction.isGivenUp) return stop();
      await advance(tools);
      return view();
    },

    stop,

    async restore({ id }) {
      await transaction.restore(textOf(id));
      // The save is back, whatever becomes of the run: one that still holds the game can be stopped.
      await endRestored().catch(() => {});
      return { ...view(), ok: true, message: phaseTexts.restored };
    },

    backup_list: async () => ({ ok: true, backups: kept.list() }),

    bookmark_list: () => bookmarks.bookmarks(),

    async bookmark_save({ name }) {
      expectNoRun("Finish or stop replay setup before bookmarking");
      await expectOpenSaves();
      return bookmarks.saveBookmark(name);
    },

    bookmark_start: async (payload) => start(payload, await bookmarks.readBookmark(payload.id)),
  };

  let running: Promise<SaveReplayReply> | undefined;

  async function run(action: string, payload: Payload): Promise<SaveReplayReply> {
    try {
      await load();
      const operation = Object.hasOwn(operations, action) ? operations[action] : undefined;
      if (!operation) throw new Error("Unsupported replay operation");
      return await operation(payload);
    } catch (error) {
      return { ...view(), ok: false, message: messageOf(error) };
    }
  }

  return {
    async dispatch(action: string, payload?: unknown): Promise<SaveReplayReply> {
      if (action === "status") {
        await load();
        return { ...view(), ...((await wereClosed()) && { onlyLive: true }) };
      }
      // Whoever asks for a step while something runs gets the outcome of that: no step is made twice.
      if (running && action === "advance") return running;
      transaction.isGivenUp ||= action === "stop";
      while (running) await running;
      running = run(action, recordOf(payload)).finally(() => {
        running = undefined;
      });
      return running;
    },
  };
}
