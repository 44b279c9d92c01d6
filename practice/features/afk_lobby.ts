/*
 * Simulates an AFK lobby second by second without timers: `catchUp` repeats `passSecond` until the
 * lobby's clock is less than a second behind `now`. `open` turns a payload into a config and item
 * lists, then queues the party; a list uploaded in parts ends in `open` too. A guest moves from
 * `queued` to `active`, where `serve` hands out boosts and then items, and `finish` writes the
 * history and may put him in `leaving`. Guests are entries in `state.players`, and their items
 * land in the backpacks, so both are shared with the rest of the state. `tell` only reads.
 */
import { createHash, randomUUID } from "node:crypto";
import { type AfkLobbySelection, boosts, itemsForEach } from "../../app/features/afk_lobby/shared/index.ts";
import type { InventoryEntry } from "../../app/features/inventory/shared/inventory.ts";
import { linesOf } from "../../app/shared/lines_of.ts";
import { withoutPasswords } from "../../app/shared/without_passwords.ts";
import type { Feature, Payload } from "../feature.ts";
import { type BackpackState, putInBackpack } from "./backpacks.ts";
import { itemOf } from "./items.ts";

/**
 * `test_host` makes the lobby a trial for the host alone; `open` sets `concurrent_guests` to true,
 * whatever the payload says.
 */
type Config = AfkLobbySelection & { concurrent_guests: boolean; test_host?: boolean };

interface Result {
  step: string;
  ok: boolean;
  message: string;
}

interface Guest {
  name: string;
  /** Came for the lobby, and goes again once he has got everything. */
  isPassing: boolean;
  /** The boosts that he still gets. */
  left: { step: string; message: string }[];
  items: readonly InventoryEntry[];
  /**
   * Counts the `items` that are in the backpack already; the guest is done once it equals their
   * number.
   */
  submitted: number;
  results: Result[];
  /** Seconds until the next step. */
  wait: number;
}

interface Lobby {
  config: Config;
  /**
   * Goes to each guest in full when loot is on, while `pool` may be drawn from.
   */
  guaranteed: readonly InventoryEntry[];
  pool: readonly InventoryEntry[];
  /** What has happened until then is in the state. */
  at: number;
  /**
   * In milliseconds, on the same clock as `at`.
   */
  nextGuestAt: number;
  /**
   * At most `AT_ONCE` guests; `passSecond` refills it from the front of `queued`.
   */
  active: Guest[];
  queued: Guest[];
  /** They have got everything, and go after so many seconds. */
  leaving: { name: string; seconds: number }[];
}

const start = () => ({
  afk_lobby: {
    lobby: null as Lobby | null,
    message: "The AFK lobby is ready.",
    session_joins: 0,
    lifetime_joins: 198,
    /** The newest guest first. */
    history: [] as { name: string; message: string; results: Result[] }[],
    shift: "idle" as "idle" | "foreground" | "active",
    /** A password unlocks the installation for good. */
    isUnlocked: false,
    uploads: new Map<string, string[]>(),
  },
});

type State = BackpackState & ReturnType<typeof start>;

const SECOND_MS = 1000;
/** Twenty guests an hour. */
const ARRIVAL_MS = 180 * SECOND_MS;
const AT_ONCE = 2;
const LOADING_SECONDS = 5;
const STEP_SECONDS = 2;
const ITEMS_A_SECOND = 10;
const SETTLE_SECONDS = 15;
const UNLOCKED_ITEMS = 70;

const STRANGERS = [
  "Juniper",
  "OldKettle",
  "Moth",
  "Tin Harrow",
  "quietlark",
  "Bramblewick",
  "Sorrel",
  "Pike & Son",
  "ninefold",
  "Harbour",
  "Copperleaf",
  "Mister Fog",
  "wren_04",
  "Lowtide",
  "Ashby",
  "Gooseberry",
];

const itemsOf = (codes: string, { serial_override_level, serial_level }: Config) =>
  linesOf(codes).map((code) => itemOf(code, serial_override_level ? serial_level : undefined));

/** Each guest draws others from the pool. */
function deliveryFor({ config, guaranteed, pool }: Lobby, guest: number): readonly InventoryEntry[] {
  if (!config.loot) return [];
  if (config.loot_mode === "all") return [...guaranteed, ...pool];
  // The draw is a rotation, not chance, so a run can be repeated: with a pool of 10, guest 3
  // starts at 21 % 10 = 1 and takes items 1, 2, 3 and so on, wrapping round at the end. An empty
  // pool would make the remainder NaN, hence the 0.
  const from = pool.length ? (guest * 7) % pool.length : 0;
  const drawn = [...pool.slice(from), ...pool.slice(0, from)];
  // `random_count` includes the guaranteed items: 5 with 2 guaranteed leaves 3 to draw. More
  // guaranteed than that draws none, but they are all still given.
  return [...guaranteed, ...drawn.slice(0, Math.max(config.random_count - guaranteed.length, 0))];
}

function boostsOf(config: Config): Guest["left"] {
  return boosts.flatMap((boost) => {
    // Loot is left out because it is delivered as items after the boosts, not as a step of its
    // own.
    if (!config[boost.name] || boost.name === "loot") return [];
    const message = "most" in boost ? config[`${boost.name}_amount`].toLocaleString("en") : boost.all;
    return { step: boost.given, message };
  });
}

function arrive({ afk_lobby }: State, lobby: Lobby, name: string, isPassing: boolean): void {
  if (!lobby.config.test_host) {
    // Counted before the delivery is worked out below, since `session_joins` is the number that
    // picks the guest's place in the pool. A test on the host leaves both counts alone.
    afk_lobby.session_joins++;
    afk_lobby.lifetime_joins++;
  }
  lobby.queued.push({
    name,
    isPassing,
    left: boostsOf(lobby.config),
    results: [],
    items: deliveryFor(lobby, afk_lobby.session_joins),
    submitted: 0,
    wait: LOADING_SECONDS,
  });
}

function join(state: State, lobby: Lobby): void {
  const name = STRANGERS[state.afk_lobby.session_joins % STRANGERS.length] ?? "";
  // A name that is still in the party brings nobody this time. The count has not moved either, so
  // the same name is tried at the next arrival unless somebody else joins first.
  if (state.players.some((player) => player.name === name)) return;
  const taken = state.players.map(({ index }) => index);
  state.players = [...state.players, { index: Math.max(...taken) + 1, name }];
  arrive(state, lobby, name, true);
}

const leave = (state: State, names: readonly string[]): void => {
  state.players = state.players.filter(({ name }) => !names.includes(name));
};

/** One second of a guest's run; true once he has got everything. */
function serve(state: State, guest: Guest): boolean {
  // The wait is tested before it is lowered: a wait of 5 idles for five calls, and the sixth acts.
  // After the last boost it falls below zero and stays there, so items then go out every second.
  if (guest.wait-- > 0) return false;
  const next = guest.left.shift();
  if (next) {
    guest.results.push({ ...next, ok: true });
    guest.wait = STEP_SECONDS;
    return false;
  }
  const { name, items, submitted } = guest;
  // Tested before a batch is sent, so the end comes one second after the last one: 25 items go as
  // 10, 10 and 5, and the fourth call returns true. A guest without items is done at once.
  if (submitted === items.length) return true;
  const batch = items.slice(submitted, submitted + ITEMS_A_SECOND);
  putInBackpack(state, name, batch);
  guest.submitted += batch.length;
  return false;
}

function finish(state: State, lobby: Lobby, { name, isPassing, items, results }: Guest): void {
  const { afk_lobby } = state;
  // Now and then somebody has no room left.
  const isFull = afk_lobby.session_joins % 25 === 0;
  if (items.length) {
    const message = isFull ? "the backpack was full" : `${items.length} item(s)`;
    results.push({ step: "Items", ok: !isFull, message });
  }
  const message = `${results.length} step(s) done.`;
  afk_lobby.history.unshift({ name, message, results });
  const { auto_kick, kick_delay_minutes, kick_exempt_names, test_host } = lobby.config;
  // Both sides are lowered, so an exempt name matches in any capitals.
  const isSpared = linesOf(kick_exempt_names.toLowerCase()).includes(name.toLowerCase());
  const isKicked = auto_kick && !isSpared && !test_host;
  // Players who were in the party when the lobby opened stay in it unless they are kicked;
  // strangers go in either case.
  if (!isKicked && !isPassing) return;
  // A kick delay of 2 minutes gives 120 seconds, one of 0 gives the 15 of `SETTLE_SECONDS`, and a
  // stranger who is not kicked gets 15 as well.
  lobby.leaving.push({
    name,
    seconds: Math.max(isKicked ? Number(kick_delay_minutes) * 60 : 0, SETTLE_SECONDS),
  });
}

/**
 * The order matters: an arrival can be taken from the queue and served in the same second, and
 * whoever finishes now has his first second of leaving counted below.
 */
function passSecond(state: State, lobby: Lobby): void {
  lobby.at += SECOND_MS;
  if (lobby.at >= lobby.nextGuestAt && !lobby.config.test_host) {
    lobby.nextGuestAt += ARRIVAL_MS;
    join(state, lobby);
  }
  lobby.active.push(...lobby.queued.splice(0, AT_ONCE - lobby.active.length));
  // `serve` changes the guest, so it must run exactly once for each in a second. That is why the
  // result is kept and the next line filters by it instead of calling again.
  const done = lobby.active.filter((guest) => serve(state, guest));
  lobby.active = lobby.active.filter((guest) => !done.includes(guest));
  for (const guest of done) finish(state, lobby, guest);
  for (const guest of lobby.leaving) guest.seconds--;
  leave(
    state,
    lobby.leaving.flatMap(({ name, seconds }) => (seconds > 0 ? [] : name)),
  );
  // The same test as above, so that nobody leaves the party and stays in this list, or the other
  // way round.
  lobby.leaving = lobby.leaving.filter(({ seconds }) => seconds > 0);
}

/** Those who came for it go with it. */
function stop(state: State): void {
  const { lobby } = state.afk_lobby;
  if (!lobby) return;
  // Players from the original party are not among these and stay. Those in `leaving` go now,
  // without the rest of their delay.
  const passing = [...lobby.active, ...lobby.queued].filter(({ isPassing }) => isPassing);
  leave(
    state,
    [...passing, ...lobby.leaving].map(({ name }) => name),
  );
  // This also ends the loop in `catchUp`. The message is left to the caller.
  state.afk_lobby.lobby = null;
}

const SUPPORTED = [
  "host_test",
  "god_mode",
  "boost_amounts",
  "cleanup_rewards",
  "guaranteed_loot",
  "random_count",
  "mayhem",
  "vault_card_levels",
  "kick_exempt_names",
  "kick_delay",
  "item_level_override",
  "config_upload",
];

function tell({ afk_lobby }: State) {
  const { lobby, message, session_joins, lifetime_joins, history, shift } = afk_lobby;
  return {
    ...Object.fromEntries(SUPPORTED.map((name) => [`${name}_supported`, true])),
    loot_modes: ["all", "random70"],
    bulk_loot_password_required: true,
    enabled: lobby !== null,
    message,
    ...(lobby && {
      config: lobby.config,
      active_guests: lobby.active.map(({ name, left, items, submitted, wait, results }) => ({
        name,
        step: left[0]?.step ?? (items.length ? "Sending loot" : "Finishing"),
        ...(!results.length && wait > 0 && { step: "Loading the character" }),
        delivery: { players: [{ total: items.length, submitted }], last_error: "" },
      })),
      queued: lobby.queued.map(({ name }) => name),
    }),
    session_joins,
    lifetime_joins,
    history,
    shift_connected: true,
    shift_running: lobby?.config.auto_accept === true,
    shift_background: { state: shift, available: true, reason: "", command_pending: "", command_error: "" },
  };
}

function open(state: State, payload: Payload, now: number) {
  const { afk_lobby, players, host_player_index } = state;
  if (afk_lobby.lobby) throw new Error("The AFK lobby is running already.");
  // `tell` reports this config back, so passwords are taken out before it is kept. The password
  // below is therefore read from the payload.
  const config = { ...withoutPasswords(payload), concurrent_guests: true } as unknown as Config;
  const [guaranteed, pool] = [itemsOf(config.guaranteed_codes, config), itemsOf(config.codes, config)];
  // Comes before the limit is tested, so the request that brings a password profits from it
  // already.
  if (payload.bulk_loot_password) afk_lobby.isUnlocked = true;
  const most = config.loot ? itemsForEach(config, guaranteed.length, pool.length) : 0;
  // Exactly 70 items pass, 71 do not. The refusal is returned, not thrown, so that the caller can
  // ask for the password; no lobby has been stored by then.
  if (!afk_lobby.isUnlocked && most > UNLOCKED_ITEMS) {
    const message = "More than 70 items for a guest need the action password. Here, any will do.";
    return { ok: false, message, password_required: true, password_kind: "bulk_loot" };
  }
  const lobby: Lobby = {
    config,
    guaranteed,
    pool,
    at: now,
    nextGuestAt: now + ARRIVAL_MS,
    active: [],
    queued: [],
    leaving: [],
  };
  afk_lobby.lobby = lobby;
  const isHost = (index: number) => index === host_player_index;
  for (const { index, name } of players) {
    // In a test only the host matches; otherwise everybody except the host does.
    if (isHost(index) === (config.test_host === true)) arrive(state, lobby, name, false);
  }
  afk_lobby.message = config.test_host ? "You get what your guests will get." : "The AFK lobby is open.";
  return { message: afk_lobby.message, afk_lobby: tell(state) };
}

function partsOf({ afk_lobby }: State, token: unknown): string[] {
  const parts = afk_lobby.uploads.get(String(token));
  if (!parts) throw new Error("Nobody has begun to send this list.");
  return parts;
}

const SHIFT_MODES = new Map<unknown, [state: State["afk_lobby"]["shift"], message: string]>([
  ["close", ["idle", "SHiFT is closed, and you have the controls."]],
  ["background_start", ["active", "Friends are accepted while you play."]],
  ["background_show", ["foreground", "SHiFT is open in the game."]],
  ["background_stop", ["idle", "Friends are no longer accepted."]],
]);

/** A lobby that runs by itself: guests come, get what was chosen for them, and go. */
export const afkLobby = {
  start,

  catchUp(state, now) {
    const { afk_lobby } = state;
    // A call after 2.5 seconds plays two of them, and the remaining half second waits for the next
    // call.
    while (afk_lobby.lobby && afk_lobby.lobby.at + SECOND_MS <= now) {
      const { lobby } = afk_lobby;
      passSecond(state, lobby);
      // A test ends by itself once the host has been served; an ordinary lobby runs on until it is
      // stopped.
      if (!lobby.config.test_host || lobby.active.length || lobby.queued.length) continue;
      afk_lobby.message = "The test on your character is over.";
      stop(state);
    }
  },

  status: (state) => ({ afk_lobby: tell(state) }),

  actions: {
    afk_lobby_start: open,

    afk_lobby_stop(state) {
      stop(state);
      state.afk_lobby.message = "The AFK lobby is closed.";
      return { message: state.afk_lobby.message, afk_lobby: tell(state) };
    },

    shift_overlay_control(state, { mode }) {
      // An unknown mode yields an empty list, so both values are undefined and the check below
      // throws.
      const [shift, message] = SHIFT_MODES.get(mode) ?? [];
      if (!shift || !message) throw new Error(`SHiFT has no mode "${mode}".`);
      state.afk_lobby.shift = shift;
      return { message, afk_lobby: tell(state) };
    },

    afk_config_upload(state, { mode, token, index, data }) {
      const { uploads } = state.afk_lobby;
      if (mode === "begin") {
        const begun = randomUUID();
        uploads.set(begun, []);
        return { token: begun };
      }
      // A part counts only if its index is the next one. Sending part 0 twice returns a count of 1
      // both times, so the sender can see where to go on.
      const parts = partsOf(state, token);
      if (mode === "cancel") uploads.delete(String(token));
      else if (index === parts.length) parts.push(String(data));
      return { count: parts.length };
    },

    afk_lobby_start_uploaded(state, { token, count, size, sha256 }, now) {
      const parts = partsOf(state, token);
      // Removed before the checks, so a list is used once: after any failure it has to be sent
      // again from "begin".
      state.afk_lobby.uploads.delete(String(token));
      // Each part is base64 by itself and may end in padding, so the parts are decoded singly and
      // then joined. `size` and `sha256` are compared with the decoded bytes.
      const bytes = Buffer.concat(parts.map((part) => Buffer.from(part, "base64")));
      const digest = createHash("sha256").update(bytes).digest("hex");
      if (parts.length !== count || bytes.length !== size || digest !== sha256) {
        throw new Error("The list has not arrived as it was sent.");
      }
      return open(state, JSON.parse(bytes.toString("utf8")), now);
    },
  },
} satisfies Feature<State>;
