import assert from "node:assert/strict";
import { beforeEach, mock, test } from "node:test";
import type { Told } from "../../../page/actions/answers.ts";
import { bridgeState } from "../../../page/game/bridge_state.ts";
import type { SerialDeliveryProgress } from "../../../shared/bridge.ts";
import { partyState } from "../../party/page/index.ts";
import { followOrder, orderOutcomes, toldDelivery } from "./orders.ts";

Object.assign(globalThis, { window: globalThis, document: { hidden: false } });
mock.timers.enable({ apis: ["setTimeout"] });

const told = new Map<string, Told>();
const textTo = (receiver: string) => {
  const { text = "", details = "" } = told.get(receiver) ?? {};
  return `${text} ${details}`.trim();
};

const order = (receiver: string, isAccepted: boolean) =>
  followOrder({
    receiver,
    isAccepted,
    items: 2,
    before: toldDelivery(),
    answer: { tell: (outcome) => told.set(receiver, outcome) },
  });

function status(serial_delivery: SerialDeliveryProgress): void {
  bridgeState.statusAskedAt = performance.now();
  orderOutcomes.show({ ok: true, serial_delivery });
}

const delivery = (name: string, active: boolean): SerialDeliveryProgress => ({
  active,
  percent: active ? 50 : 100,
  target_label: name,
  message: `To ${name}`,
  players: [{ name, total: 2, submitted: active ? 1 : 2 }],
});

/** Of mods that say in words of their own who gets the items. */
const wordedDelivery = (target_label: string, percent: number): SerialDeliveryProgress => ({
  active: percent < 100,
  percent,
  target_label,
  message: `${percent} % sent`,
});

beforeEach(() => {
  partyState.players = ["Alice", "Cara", "Dan", "e"].map((name, index) => ({ index, name }));
  bridgeState.bridgeOnline = true;
  told.clear();
});

test("the outcome for one player is never told as another one's", () => {
  order("Dan", false);
  order("Cara", false);
  status(delivery("Cara", true));
  status(delivery("Cara", false));
  assert.match(textTo("Dan"), /^The game has not answered.* Look into the backpack.* \(Dan\)$/);
  assert.equal(textTo("Cara"), "2 items have arrived: Cara.");
});

test("an order waits while the game is at work for somebody else", () => {
  order("Dan", true);
  status(delivery("Cara", true));
  assert.equal(textTo("Dan"), "");
  status(delivery("Dan", true));
  status(delivery("Dan", false));
  assert.equal(textTo("Dan"), "2 items have arrived: Dan.");
});

test("a failure is told also where the game does not say whose it is", () => {
  order("Dan", true);
  status(delivery("Dan", true));
  status({ ...delivery("Dan", false), players: [{ error: "The backpack is full." }] });
  assert.equal(textTo("Dan"), "Delivery failed: The backpack is full. (Dan)");
});

test("items are not said to have arrived where their delivery ended with the party", () => {
  const { players } = partyState;
  for (const left of [[], players.filter(({ name }) => name !== "Dan")]) {
    partyState.players = players;
    order("Dan", true);
    status(delivery("Dan", true));
    partyState.players = left;
    status({ active: false });
    assert.match(textTo("Dan"), /tells nothing more of it/);
    told.clear();
    // Nor that the game has accepted what it was too busy to answer.
    partyState.players = players;
    order("Dan", false);
    partyState.players = left;
    for (let look = 0; look < 3; look++) status({ active: false });
    assert.match(textTo("Dan"), /^The game has not answered/);
    told.clear();
  }
});

test("an order finds its end, whatever the game calls who gets the items", () => {
  for (const [label, atEnd] of [
    ["Selected player", "Selected player"],
    ["2 | Dan", ""],
    ["", "done"],
  ] as const) {
    order("Dan", true);
    status(wordedDelivery(label, 50));
    status(wordedDelivery(atEnd, 100));
    assert.equal(textTo("Dan"), "2 items have arrived: Dan.", label);
    told.clear();
  }
  // Nor need it name anybody.
  order("", true);
  status(wordedDelivery("", 50));
  status({ active: false, complete: true });
  assert.equal(textTo(""), "2 items have arrived.");
});

test("without a name, a delivery that was there before the order is another one's", () => {
  for (const label of ["Selected player", "Cara"]) {
    status(wordedDelivery(label, 30));
    order("Dan", true);
    for (const percent of [60, 100]) status(wordedDelivery(label, percent));
    assert.equal(textTo("Dan"), "", label);
    status(wordedDelivery("Selected player", 10));
    status(wordedDelivery("Selected player", 100));
    assert.equal(textTo("Dan"), "2 items have arrived: Dan.", label);
    told.clear();
  }

  status(wordedDelivery("Selected player", 30));
  order("Dan", true);
  for (let look = 0; look < 4; look++) status(wordedDelivery("Selected player", 100));
  assert.match(textTo("Dan"), /^The game has accepted it, but tells nothing more of it/);
});

test("a game that was only silent goes on with its deliveries, and one that was started anew does not", () => {
  const gone = /^The game has not answered yet\. The items may be on their way/;
  const looks: [SerialDeliveryProgress, boolean][] = [
    [delivery("Dan", true), true],
    [{ active: false }, false],
    // A load has broken it off.
    [{ active: false, percent: 50 }, false],
  ];
  for (const [first, isSame] of looks) {
    order("Dan", true);
    order("Cara", false);
    status(delivery("Dan", true));
    orderOutcomes.clear?.();
    for (const name of ["Dan", "Cara"]) assert.match(textTo(name), gone);
    status(first);
    for (const name of ["Dan", "Cara"]) {
      status(delivery(name, true));
      status(delivery(name, false));
      if (isSame) assert.equal(textTo(name), `2 items have arrived: ${name}.`);
      else assert.match(textTo(name), gone);
    }
  }
});
