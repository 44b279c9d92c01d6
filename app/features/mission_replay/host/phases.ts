/**
 * The way of a replay, one small step at a time. What a phase comes to is data: a question that is not answered yet is
 * asked again with the next step, and a command that changes the game is only planned here.
 */

import type { Cycle, ReplayGameStatus, Role } from "../shared/game_commands.ts";
import type { Phase } from "../shared/phases.ts";
import type { ReplaySection } from "../shared/replay_spec.ts";
import type { GameLink, PlannedCommand } from "./game_link.ts";
import type { ReplayRun } from "./replay_run.ts";

/** The save is edited while another character is loaded, and sometimes once more. */
export type Staging = "first" | "entry";

/** What a phase comes to; nothing when it still waits. */
interface Outcome {
  /** What the run remembers from here on. */
  marks?: Partial<ReplayRun>;
  /** One of these three follows. */
  enter?: Phase;
  send?: PlannedCommand;
  stage?: Staging;
}

interface Surroundings {
  run: ReplayRun;
  section: ReplaySection;
  game: ReplayGameStatus;
  /** Milliseconds since the phase began. */
  waited: number;
  ask: GameLink["ask"];
  /** Fails unless the installed save is the character's, and also, when "strict", holds the chosen progress. */
  checkDisk(rule: "strict" | "lenient"): Promise<void>;
  /** Finds a second character, and names both to the game's loader. */
  prepareAutomatic(): Promise<void>;
}

interface PhaseRow {
  work?: (surroundings: Surroundings) => Outcome | undefined | Promise<Outcome | undefined>;
  /** The longest that it may take. */
  limitMs?: number;
  /** The player himself may take as long as he likes. */
  limitedOnlyWhen?: "automatic";
  /** The game may be writing the save that is read here. */
  readsSave?: true;
}

/** The game needs this long to list its characters anew. */
const REFRESHED_MS = 1500;
const ARRIVAL_MS = 20_000;
const WAYPOINT_MS = 10_000;

/** On the mission's map the character is unloaded once more, and its save edited again. */
const restage: Outcome = { marks: { entryRestaging: true }, enter: "open_other_refresh" };

const isOnMap = ({ game, section }: Surroundings): boolean => game.world === section.world.toLowerCase();

const isOriginalLoaded = ({ game, run }: Surroundings): boolean => game.guid === run.guid;

const opensNext: Record<Role, Record<Cycle, Phase>> = {
  other: { 0: "await_other", 1: "await_other_refresh" },
  original: { 0: "await_original", 1: "await_original_refresh" },
};

/** Has the game load the other character or the original one; without the loader, the player picks it. */
const open = (role: Role, cycle: Cycle): PhaseRow => ({
  async work({ run, prepareAutomatic }) {
    const next = opensNext[role][cycle];
    if (!run.automatic) return { send: { name: "picker", payload: { role, cycle }, next } };
    if (role === "other" && cycle === 0) await prepareAutomatic();
    return {
      marks: { autoNext: next },
      send: { name: "loader_refresh", payload: { role, cycle }, next: `auto_${role}_${cycle}` },
    };
  },
});

const select = (role: Role, cycle: Cycle): PhaseRow => ({
  work({ run: { slots, autoNext }, waited }) {
    if (waited < REFRESHED_MS || !slots || !autoNext) return undefined;
    return { send: { name: "loader_select", payload: { role, cycle, slot: slots[role] }, next: autoNext } };
  },
});

const LOADING = { limitMs: 30_000, limitedOnlyWhen: "automatic" } as const;

/** The character may be moved once the map is there around him. */
const gate = (place: Phase, unsafe: string): PhaseRow => ({
  limitMs: 30_000,
  async work({ run, section, ask, waited }) {
    const { placement_ready, message } = await ask("placement_ready", {});
    if (placement_ready) return { enter: place };
    const mayFallBack =
      run.spec?.kind === "selection" &&
      section.placement === "waypoint" &&
      section.native_station_fallback === true;
    if (!mayFallBack || waited < WAYPOINT_MS) return undefined;
    return { marks: { placementFallback: message || unsafe }, enter: "station_wait" };
  },
});

const place = (cycle: Cycle, next: Phase): PhaseRow => ({
  work: () => ({ send: { name: "place", payload: { cycle }, next } }),
});

const placed = (cycle: Cycle, next: (section: ReplaySection) => Phase): PhaseRow => ({
  limitMs: 12_000,
  async work({ section, ask }) {
    const { placement_verified } = await ask("placement_status", { cycle });
    return placement_verified ? { enter: next(section) } : undefined;
  },
});

export const phases: Readonly<Record<Phase, PhaseRow>> = {
  starting: {},

  open_other: open("other", 0),
  auto_other_0: select("other", 0),
  await_other: {
    ...LOADING,
    work: (at) => (isOriginalLoaded(at) ? undefined : { stage: "first" }),
  },
  locating: {
    work() {
      // The save is edited within one step, so that step has come to nothing, and could not even say so.
      throw new Error("The save could not be prepared; nothing was edited.");
    },
  },

  open_original: open("original", 0),
  auto_original_0: select("original", 0),
  await_original: {
    ...LOADING,
    readsSave: true,
    async work(at) {
      if (!isOriginalLoaded(at)) return undefined;
      const { run, section, checkDisk } = at;
      const comesFromElsewhere = run.bookmark !== undefined && !isOnMap(at);
      // The game forgets objectives of another map: they are put into the save again once the character is there.
      const mayDiffer = comesFromElsewhere || Boolean(section.restore_active_objectives?.length);
      await checkDisk(mayDiffer ? "lenient" : "strict");
      return { marks: comesFromElsewhere ? { bookmarkMapRestage: true } : {}, enter: "travel" };
    },
  },

  travel: {
    work: (at) =>
      isOnMap(at) && !at.run.spec?.force_travel
        ? { enter: "boundary_wait" }
        : { send: { name: "travel", payload: {}, next: "travel_wait" } },
  },
  travel_wait: {
    limitMs: 120_000,
    work(at) {
      if (!isOnMap(at) || at.game.travel_loaded === false) return undefined;
      if (at.run.bookmarkMapRestage && !at.run.entryRestaging) return restage;
      return { enter: at.section.station_location ? "station_wait" : "boundary_wait" };
    },
  },
  station_wait: {
    async work({ run, section, ask, waited }) {
      const { at_station, placement_ready, message } = await ask("station_check", {});
      if (at_station) {
        // Who has only given way to the station has his objectives already.
        const isLoadedAnew = run.entryRestaging || run.placementFallback !== undefined;
        const isMissingObjectives = section.restore_active_objectives?.length && !isLoadedAnew;
        return isMissingObjectives ? restage : { enter: "boundary_wait" };
      }
      if (run.stationCorrectionIssued) {
        throw new Error(
          "The character did not remain near the corrected respawn station. No placement was repeated.",
        );
      }
      if (placement_ready) {
        return {
          marks: { stationCorrectionIssued: true },
          send: { name: "station_place", payload: {}, next: "station_placement_wait" },
        };
      }
      if (waited <= ARRIVAL_MS) return undefined;
      throw new Error(
        message ||
          "The game did not arrive at the selected nearby respawn station; no unsafe placement was issued.",
      );
    },
  },
  station_placement_wait: {
    limitMs: 12_000,
    async work({ ask }) {
      const { placement_verified } = await ask("station_placement_status", {});
      return placement_verified ? { enter: "station_wait" } : undefined;
    },
  },
  boundary_wait: {
    limitMs: 20_000,
    readsSave: true,
    async work({ run, section, ask, checkDisk }) {
      if (!(await ask("check", {})).boundary_ready) return undefined;
      await checkDisk("strict");
      const staysAtStation = section.placement === "native" || run.placementFallback !== undefined;
      return { enter: staysAtStation ? "track" : "placement_initial_gate" };
    },
  },

  placement_initial_gate: gate("place_initial", "Starting waypoint is not safely loaded"),
  place_initial: place(0, "placement_initial_wait"),
  placement_initial_wait: placed(0, ({ refresh_after_load }) => (refresh_after_load ? "refresh" : "track")),

  refresh: { work: () => ({ send: { name: "refresh", payload: {}, next: "open_other_refresh" } }) },
  open_other_refresh: open("other", 1),
  auto_other_1: select("other", 1),
  await_other_refresh: {
    ...LOADING,
    work(at) {
      if (isOriginalLoaded(at)) return undefined;
      return at.run.entryRestaging ? { stage: "entry" } : { enter: "open_original_refresh" };
    },
  },
  open_original_refresh: open("original", 1),
  auto_original_1: select("original", 1),
  await_original_refresh: {
    ...LOADING,
    readsSave: true,
    async work(at) {
      if (!isOriginalLoaded(at)) return undefined;
      await at.checkDisk("strict");
      return { enter: "boundary_refresh_wait" };
    },
  },
  boundary_refresh_wait: {
    limitMs: 20_000,
    async work({ section, ask }) {
      if (!(await ask("check", {})).boundary_ready) return undefined;
      return { enter: section.placement === "native" ? "track" : "placement_final_gate" };
    },
  },

  placement_final_gate: gate("place_final", "Refreshed starting waypoint is not safely loaded"),
  place_final: place(1, "placement_final_wait"),
  placement_final_wait: placed(1, () => "track"),

  track: {
    limitMs: 12_000,
    work: async ({ ask }) => ((await ask("track", {})).tracked ? { enter: "encounter_wait" } : undefined),
  },
  encounter_wait: {
    limitMs: 180_000,
    readsSave: true,
    async work({ ask, checkDisk }) {
      const { boundary_ready, encounter_ready } = await ask("check", { encounter: true });
      if (!boundary_ready || !encounter_ready) return undefined;
      await checkDisk("strict");
      await ask("close", {});
      return { marks: { closed: true }, enter: "ready" };
    },
  },

  ready: {},
  uncertain: {},
  stopped: {},
  failed: {},
  restored: {},
  interrupted: {},
};
