/*
 * Tests the preview client against a pretended game and window, with real files in a temporary
 * folder. Each world has one game and one cache folder, and can make several clients upon them,
 * which stand for later starts or other ways of drawing. A client must connect before it can get a
 * card, while a snapshot needs no connection and reads what earlier clients have kept. The counts
 * of built and drawn cards show whether an answer came from the game, the window or the cache.
 */
import assert from "node:assert/strict";
import { mkdtempSync, readdirSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { test } from "node:test";
import { setTimeout as delay } from "node:timers/promises";
import { temporaryFolder } from "../../../../../test/temporary_folder.ts";
import type { BridgeRequest } from "../../../../shared/bridge.ts";
import { recordOf } from "../../../../shared/loose_values.ts";
import {
  type CardCaptureResult,
  type NativeCardWidget,
  NATIVE_CARD_SCHEMA as schema,
} from "../../shared/card_pictures.ts";
import { createNativePreviewClient } from "./native_preview_client.ts";

const root = temporaryFolder();

const FIRST = "1".repeat(32);
const SECOND = "2".repeat(32);

const picture = (text: string): CardCaptureResult => ({
  ok: true,
  base64: text,
  width: 546,
  height: 800,
  cssWidth: 546,
  cssHeight: 800,
  layout: "compact",
  expandedSections: [],
  warnings: [],
});

/** A game that builds cards, and a window that draws them. Both count what they do. */
function world(cacheDirectory = mkdtempSync(join(root, "cards-"))) {
  // Tests change these fields midway, and the next request or drawing goes by the new values.
  const game = { session: FIRST, refusal: "", built: [] as string[], drawn: 0, whileDrawing: async () => {} };
  const client = (renderRevision = "revision") =>
    createNativePreviewClient({
      cacheDirectory,
      renderRevision,
      async request({ payload }: BridgeRequest) {
        const { action, payload: asked } = recordOf(payload);
        const { session, refusal } = game;
        if (refusal) return { ok: false, message: refusal };
        if (action === "native_card_preview_status") return { ok: true, enabled: true, schema, session };
        const serial = String(recordOf(asked).serial);
        game.built.push(serial);
        return { ok: true, schema, session, serial, widget: { Name: `${serial} of ${session[0]}` } };
      },
      async capture({ Name }: NativeCardWidget, { isItemAlone }) {
        game.drawn++;
        await game.whileDrawing();
        return picture(isItemAlone ? `item ${Name}` : `${Name} by ${renderRevision}`);
      },
    });
  return { game, client, cacheDirectory };
}

async function connected(...given: Parameters<typeof world>) {
  const { client, ...rest } = world(...given);
  const first = client();
  await first.connect();
  return { ...rest, client, first };
}

test("the game is asked once for a card, and it is drawn once", async () => {
  const { game, first } = await connected();
  // Asked for before the first is done, the two equal requests share one job and get the very same
  // object. The third wants no image, yet shares the widget, so the game builds once.
  const [one, same, data] = await Promise.all([
    first.get("@Ua"),
    first.get("@Ua"),
    first.get("@Ua", { image: false }),
  ]);
  assert.deepEqual([one.cached, one.image?.base64], [false, "@Ua of 1 by revision"]);
  assert.equal(same, one);
  assert.deepEqual([data.image, data.widget], [undefined, one.widget]);
  assert.deepEqual(await first.get("@Ua"), { ...one, cached: true });
  assert.deepEqual([game.built, game.drawn], [["@Ua"], 1]);
});

test("a list has the item alone, and the whole card is drawn for who wants to see it", async () => {
  const { game, client, first } = await connected();
  const wanted = ["item", true] as const;
  const pictures = ["item @Ua of 1", "@Ua of 1 by revision"];
  // The item alone and the whole card are kept as two pictures of one widget: one card built, two
  // drawn.
  const both = () => Promise.all(wanted.map((image) => first.get("@Ua", { image })));
  for (const cached of [false, true]) {
    const cards = await both();
    assert.deepEqual(
      cards.map((card) => [card.cached, card.image?.base64]),
      pictures.map((picture) => [cached, picture]),
    );
  }
  // Each of these is a new client that has not connected, so its picture can only come from the
  // folder.
  const later = await Promise.all(wanted.map((image) => client().snapshot("@Ua", image)));
  assert.deepEqual(
    later.map((card) => card?.image?.base64),
    pictures,
  );
  assert.deepEqual([game.built, game.drawn], [["@Ua"], 2]);
});

test("the game builds the next card while one is drawn", async () => {
  const { game, first } = await connected();
  // The drawing waits for a second card to be built. A client that asked the game for it only
  // after drawing would hang here.
  game.whileDrawing = async () => {
    while (game.built.length < 2) await delay(1);
  };
  const cards = await Promise.all([first.get("@Ua"), first.get("@Ub")]);
  assert.deepEqual([cards.length, game.drawn], [2, 2]);
});

test("another way of drawing needs a new picture, not a new card", async () => {
  const { game, client, first } = await connected();
  await first.get("@Ua");
  // It shares the folder with the first client. The saved widget serves both, but pictures are
  // kept by revision, so one more is drawn.
  const newer = client("newer");
  await newer.connect();
  assert.equal((await newer.get("@Ua")).image?.base64, "@Ua of 1 by newer");
  assert.deepEqual([game.built.length, game.drawn], [1, 2]);
});

test("a card belongs to the run of the game that it was asked of", async () => {
  const { game, first } = await connected();
  // The game starts anew and the client connects to it while the card is being drawn, so the
  // finished picture belongs to a run that is over and the request fails. The second request runs
  // this too, but by then the session stays the same.
  game.whileDrawing = async () => {
    game.session = SECOND;
    await first.connect();
  };
  await assert.rejects(first.get("@Ua"), { message: "Native preview session changed" });
  assert.equal((await first.get("@Ua")).image?.base64, "@Ua of 2 by revision");
});

test("without the game there are the cards of its earlier runs", async () => {
  const { game, client, first } = await connected();
  const drawn = await first.get("@Ua");
  game.session = SECOND;
  await first.connect();
  // Kept as a widget without a picture, for the snapshots at the end of this test.
  await first.get("@Ub", { image: false });

  const later = client();
  // The card comes from the first run, though the game has had another since, and is marked as
  // offline.
  assert.deepEqual(await later.snapshot("@Ua"), { ...drawn, cached: true, offline: true });
  assert.equal(await later.snapshot("@Uc"), undefined);
  assert.deepEqual([game.built.length, game.drawn], [2, 1]);

  const changed = client("newer");
  // No picture of this item exists, so it is drawn from the saved widget without the game, and
  // once for both requests.
  const [one, same] = await Promise.all([changed.snapshot("@Ub"), changed.snapshot("@Ub")]);
  assert.deepEqual([one?.session, one?.image?.base64, same], [SECOND, "@Ub of 2 by newer", one]);
  assert.equal(game.drawn, 2);
});

test("a folder that could not be read for once hides no cards", async () => {
  const { first, client, cacheDirectory } = await connected();
  await first.get("@Ua", { image: false });
  const folder = join(cacheDirectory, "widgets");
  renameSync(folder, `${folder}-away`);
  writeFileSync(folder, "");
  const later = client();
  // An unreadable folder is an error, not an answer that there is no card. The same client finds
  // the card once the folder is back, so the failure is not remembered.
  await assert.rejects(later.snapshot("@Ua"), { code: "ENOTDIR" });
  rmSync(folder);
  renameSync(`${folder}-away`, folder);
  assert.equal((await later.snapshot("@Ua"))?.offline, true);
});

test("cards come also where they can't be kept", async () => {
  // With a file where the folder should be, nothing can be written beneath it. The second request
  // therefore builds the card again instead of finding it in the cache.
  const file = join(root, "no folder");
  writeFileSync(file, "");
  const { game, first } = await connected(file);
  assert.equal((await first.get("@Ua")).image?.base64, "@Ua of 1 by revision");
  assert.equal((await first.get("@Ua")).cached, false);
  assert.equal(game.built.length, 2);
});

test("broken files count as none", async () => {
  const { game, first, cacheDirectory } = await connected();
  const drawn = await first.get("@Ua");
  // The listing names the folders inside as well; the ending picks out the files.
  for (const name of readdirSync(cacheDirectory, { recursive: true, encoding: "utf8" })) {
    if (name.endsWith(".json")) writeFileSync(join(cacheDirectory, name), '{"schema":');
  }
  assert.equal(await first.snapshot("@Ua"), undefined);
  // Equal in full, "cached: false" included: the same client had to build the card again, as it
  // goes by the files.
  assert.deepEqual(await first.get("@Ua"), drawn);
  assert.equal(game.built.length, 2);
});

test("a game that builds no cards says why", async () => {
  const { game, first } = await connected();
  game.refusal = "Game cards are not supported by this game build";
  await assert.rejects(first.get("@Ua"), { message: game.refusal });
  await assert.rejects(first.connect(), { message: game.refusal });
  // The refused connect has also ended the earlier connection, so the client no longer asks the
  // game.
  await assert.rejects(first.get("@Ua"), { message: "Connect the native preview before requesting a card" });
  game.refusal = "";
  // A session of 31 characters instead of 32 is turned down, though the reply says that previews
  // are enabled.
  game.session = FIRST.slice(1);
  await assert.rejects(first.connect(), { message: "Local native preview is not enabled" });
});

test("only an item's whole code is asked for, and not too many at once", async () => {
  const { game, first } = await connected();
  // In turn: no "@" in front, a line break at the end, a letter beyond ASCII, and 8193 characters
  // in all.
  for (const serial of ["Ua", "@U\n", "@Uä", `@U${"a".repeat(8191)}`]) {
    await assert.rejects(first.get(serial), { message: "Expected an exact encoded item serial" });
  }
  game.refusal = "Not now";
  const jobs = Array.from({ length: 512 }, (_, number) => first.get(`@U${number}`, { image: false }));
  // Taken up at once, so that none of the 512 refusals goes unhandled while the checks below wait.
  const outcome = Promise.allSettled(jobs);
  await assert.rejects(first.get("@Ua"), { message: "Local preview queue is full" });
  // A request equal to one that is waiting joins it and takes no new place, so it gets the game's
  // refusal and not that of the full queue.
  await assert.rejects(first.get("@U0", { image: false }), { message: "Not now" });
  await outcome;
});
