import type { ReplayCommands } from "../shared/game_commands.ts";
import type { ReplaySpec } from "../shared/replay_spec.ts";
import type { GameLink } from "./game_link.ts";
import type { Journal } from "./journal.ts";
import type { ReplayRun } from "./replay_run.ts";
import { phaseTexts } from "./replay_view.ts";
import type { SaveTransaction } from "./save_transaction.ts";

export interface SettlingTools {
  journal: Journal;
  game: GameLink;
  transaction: SaveTransaction;
}

/** What the run knows from the game's acceptance on. */
export const acceptedBy = (
  { fogMode, bookmark }: ReplayRun,
  { session, pid, guid, spec }: ReplayCommands["begin"]["reply"],
  rules: Pick<ReplaySpec, "force_travel">,
): Partial<ReplayRun> => ({
  session,
  pid,
  guid,
  spec: {
    ...spec,
    ...rules,
    fog_mode: fogMode,
    ...(bookmark && { bookmark_snapshot: bookmark.snapshot }),
  },
});

/** Finds out what became of a call whose outcome is unknown. It is never made again. */
export async function settlePending({ journal, game, transaction }: SettlingTools): Promise<void> {
  const run = journal.current();
  const { pending } = run;
  if (!pending) return;

  const stayUncertain = async (error: string) => {
    if (run.phase !== "uncertain" || run.error !== error) await journal.enter("uncertain", { error });
  };
  if (pending.action === "write") {
    const isInstalled = await transaction.isInstalled(run);
    if (isInstalled) return journal.enter(pending.next, { pending: null });
    return stayUncertain(run.error ?? phaseTexts.uncertain);
  }

  const { session, pid, lease, lease_data, calls } = await game.status();
  if (pending.action === "begin" && lease === run.id && lease_data) {
    const { original_guid: guid, spec } = lease_data;
    const accepted = acceptedBy(run, { session, pid, guid, spec }, { force_travel: true });
    return journal.enter(pending.next, { ...accepted, pending: null });
  }
  const record = calls?.[pending.key];
  if (record?.error) {
    return stayUncertain(`${record.error} No automatic retry was issued; stop setup before starting again.`);
  }
  if (record?.state !== "returned") return stayUncertain(pending.refusal ?? phaseTexts.uncertain);
  if (record.result?.ok === false) {
    const error = record.result.message || "The replay action was rejected";
    return journal.enter("failed", { error, pending: null });
  }
  return journal.enter(pending.next, { pending: null });
}
