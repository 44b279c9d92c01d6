import type { ActionReply } from "../../../shared/bridge.ts";
import { textOf } from "../../../shared/loose_values.ts";
import {
  callKey,
  gameAction,
  type ReplayCommands,
  type ReplayGameStatus,
  type ReplayQuestions,
} from "../shared/game_commands.ts";
import type { Phase } from "../shared/phases.ts";
import type { Journal } from "./journal.ts";
import type { ReplayRun } from "./replay_run.ts";
import { phaseTexts } from "./replay_view.ts";

/** Sends one action to the game, once, and gives what became of it; fails when nobody knows. */
export type RequestSaveReplay = (action: string, payload?: Record<string, unknown>) => Promise<ActionReply>;

type Calls = ReplayQuestions & ReplayCommands;

/** The game has answered, and does not do it. */
class GameRefusal extends Error {}

interface Planned<Name extends keyof ReplayCommands> {
  name: Name;
  payload: ReplayCommands[Name]["payload"];
  /** The phase that follows once it is known to have worked. */
  next: Phase;
}

/** A command that changes something in the game. */
export type PlannedCommand = { [Name in keyof ReplayCommands]: Planned<Name> }[keyof ReplayCommands];

export type GameLink = ReturnType<typeof createGameLink>;

export function createGameLink(request: RequestSaveReplay, journal: Journal) {
  async function call<Name extends keyof Calls>(
    name: Name,
    payload: Calls[Name]["payload"],
  ): Promise<Calls[Name]["reply"]> {
    const { id, session } = journal.run ?? {};
    const about = { ...(id && { id }), ...(session !== undefined && { session }) };
    const reply = await request(gameAction(name), { ...about, ...payload });
    if (reply.ok !== true) {
      const message = textOf(reply.message) || "The game did not confirm this replay action";
      throw reply.unanswered ? new Error(message) : new GameRefusal(message);
    }
    return reply as Calls[Name]["reply"];
  }

  const ask = <Name extends keyof ReplayQuestions>(
    name: Name,
    payload: ReplayQuestions[Name]["payload"],
  ): Promise<ReplayQuestions[Name]["reply"]> => call(name, payload);

  return {
    ask,

    /** Nothing more is sent for a run once another game answers than the one that has taken it up. */
    async status(): Promise<ReplayGameStatus> {
      const status = await ask("status", {});
      const { session, pid } = journal.run ?? {};
      if (session !== undefined && (status.session !== session || status.pid !== pid)) {
        await journal.enter("interrupted");
        throw new Error(phaseTexts.interrupted);
      }
      return status;
    },

    /**
     * The only way to change something in the game. The journal has the command before the game hears of it; when no
     * answer comes it stays pending, and is looked up in the game's own records rather than sent again.
     */
    async sendOnce<Name extends keyof ReplayCommands>(
      run: ReplayRun,
      { name, payload, next }: Planned<Name>,
      learnt: (reply: ReplayCommands[Name]["reply"]) => Partial<ReplayRun> = () => ({}),
    ): Promise<void> {
      if (run.pending) throw new Error(phaseTexts.uncertain);
      const pending = { action: name, key: callKey(name, payload), next };
      await journal.write({ ...run, pending });
      const reply = await call(name, payload).catch(async (error) => {
        if (error instanceof GameRefusal) {
          await journal.change({ pending: { ...pending, refusal: error.message } });
        }
        throw error;
      });
      await journal.enter(next, { pending: null, ...learnt(reply) });
    },
  };
}
