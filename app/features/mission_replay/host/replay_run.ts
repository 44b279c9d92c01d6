import type { ReplayCommands, Slots } from "../shared/game_commands.ts";
import type { Phase } from "../shared/phases.ts";
import type { FogMode, ReplaySpec } from "../shared/replay_spec.ts";
import type { ReplayBookmark } from "../shared/save_replay.ts";
import type { KeptSave } from "./kept_saves.ts";

/** Decided, and perhaps done: what became of it is not known yet. */
interface PendingCall {
  action: keyof ReplayCommands | "write";
  /** By this name the game remembers the command. */
  key: string;
  /** The phase that follows once it is known to have worked. */
  next: Phase;
  /** The game's reason for not doing it. While it holds nothing of the command, that says more than our not knowing. */
  refusal?: string;
}

/** One replay, as the journal has it. Each change is on the disk before anything is done about it. */
export interface ReplayRun {
  /** 32 lower-case hexadecimal digits. */
  id: string;
  mission: string;
  checkpoint: number;
  phase: Phase;
  /** When the phase began. */
  since: number;
  /** What went wrong, or what is waited for: it takes the place of the phase's own text. */
  error: string | null;
  pending: PendingCall | null;
  bookmark?: ReplayBookmark;
  /** The game loads the characters without the player's help. */
  automatic: boolean;
  fogMode: FogMode;

  /** The game that has taken the run up. */
  session?: string;
  pid?: number;
  /** The character that is replayed. */
  guid?: string;
  spec?: ReplaySpec;
  /** The game has let go of the run, or never had it. */
  closed?: true;

  /** The character's save, and whose it is. */
  file?: string;
  account?: string;
  /** SHA-256 of the save before its first edit, and of the one that the latest edit has made. */
  sourceHash?: string;
  candidateHash?: string;
  backupVerified?: true;
  /** What the edit says that it has kept. */
  preservation?: unknown;

  slots?: Slots;
  /** The character that is loaded while the save is edited. */
  holdingGuid?: string;
  /** The phase that follows the loading of a character. */
  autoNext?: Phase;

  /** The character was put back to the respawn station: once is enough. */
  stationCorrectionIssued?: true;
  /** Why the respawn station took the place of the starting waypoint. */
  placementFallback?: string;
  /** A bookmark's character came from another map. */
  bookmarkMapRestage?: true;
  /** The save is edited a second time, after the character has come to the mission's map. */
  entryRestaging?: true;
  /** Since when the game has kept the save from being read. */
  readWaitSince?: number | null;
}

/** In the folder of each run, the save from before it. */
export const BEFORE = "before.sav";

/** Undefined for a run that has not come so far. */
export function backupOf(run: ReplayRun): KeptSave | undefined {
  const { id, since: keptAt, guid, file, account, sourceHash: hash } = run;
  if (!guid || !file || !account || !hash) return undefined;
  const mission = run.spec?.title || run.mission;
  return { run: id, name: BEFORE, mission, keptAt, guid, file, account, hash };
}

const ENDED: readonly Phase[] = ["ready", "stopped", "failed", "restored", "interrupted"];

export const hasEnded = ({ phase }: ReplayRun): boolean => ENDED.includes(phase);

/** Nothing stands in the way of another run. */
export const isOver = (run: ReplayRun): boolean => hasEnded(run) && run.closed === true;

export const isActive = (run: ReplayRun): boolean =>
  !hasEnded(run) || (!run.closed && (run.phase === "failed" || run.phase === "interrupted"));
