import { join } from "node:path";
import type { BridgeRequest } from "../../../../shared/bridge.ts";
import { LONGEST_SENT } from "../../../../shared/item_serial.ts";
import { createJobQueue } from "../../../../shared/job_queue.ts";
import { textOf } from "../../../../shared/loose_values.ts";
import { isRecord } from "../../../../shared/plain_data.ts";
import {
  type CardCaptureResult,
  NATIVE_CARD_SCHEMA,
  type NativeCardStatus,
  type NativeCardWidget,
  type NativePreviewRecord,
  type WantedImage,
} from "../../shared/card_pictures.ts";
import type { CardDrawingOptions } from "../capture/capture_model.ts";
import { createDrawnCards, type DrawnCard } from "./drawn_cards.ts";
import { createSavedWidgets, isSession, type SavedWidget } from "./saved_widgets.ts";

interface NativePreviewClientOptions {
  /** Sends a request to the game and gives what it says. */
  request(request: BridgeRequest): Promise<Record<string, unknown>>;
  capture(widget: NativeCardWidget, options: CardDrawingOptions): Promise<CardCaptureResult>;
  cacheDirectory: string;
  /** Changes with whatever draws cards. */
  renderRevision: string;
}

export type NativePreviewClient = ReturnType<typeof createNativePreviewClient>;

/** What was asked for belongs to a run of the game that is no longer the newest known. */
export class SessionChanged extends Error {
  override message = "Native preview session changed";
}

const GAME_SECONDS = 15;
const ANSWER_MS = 20_000;
const MOST_JOBS = 512;

/** While one card is drawn, the game builds the next, and those before are written. */
const MOST_AT_ONCE = 4;

/** Printable characters alone: the game reads it as it stands. */
const isExactSerial = (serial: unknown): serial is string =>
  typeof serial === "string" && serial.length <= LONGEST_SENT && /^@U[ -~]*$/.test(serial);

/**
 * Asks the running game for the cards of items, and keeps them with their pictures. Each card belongs to one run of the
 * game, its session: the next may speak another language, or count in another way.
 */
export function createNativePreviewClient(options: NativePreviewClientOptions) {
  const { capture, renderRevision } = options;
  const widgets = createSavedWidgets(join(options.cacheDirectory, "widgets"));
  const cards = createDrawnCards(options.cacheDirectory, renderRevision);
  const items = createDrawnCards(join(options.cacheDirectory, "items"), renderRevision);
  const drawnAs = (image: WantedImage) => (image === "item" ? items : cards);
  const inTurn = createJobQueue(MOST_AT_ONCE);
  const toGame = createJobQueue(1);
  const jobs = new Map<string, Promise<NativePreviewRecord>>();
  const snapshots = new Map<string, Promise<DrawnCard | undefined>>();
  let session: string | undefined;
  let latestCheck = 0;

  const ask = (action: string, payload: object) =>
    options.request({
      method: "POST",
      path: "/action",
      payload: { action, payload, timeout: GAME_SECONDS },
      timeoutMs: ANSWER_MS,
    });

  async function connect(): Promise<NativeCardStatus> {
    const check = ++latestCheck;
    const status = await ask("native_card_preview_status", {});
    if (check !== latestCheck) throw new Error("Native preview connection was superseded");
    const isReady = status.ok && status.enabled && status.schema === NATIVE_CARD_SCHEMA;
    session = isReady && isSession(status.session) ? status.session : undefined;
    if (!session) throw new Error(textOf(status.message) || "Local native preview is not enabled");
    return status as unknown as NativeCardStatus;
  }

  async function askForWidget(asked: string, serial: string): Promise<SavedWidget> {
    const reply = await ask("native_card_preview", { serial });
    const { ok, schema, widget } = reply;
    const fits = schema === NATIVE_CARD_SCHEMA && reply.session === asked && reply.serial === serial;
    if (!ok || !fits || !isRecord(widget)) {
      throw new Error(textOf(reply.message) || "Native preview response does not match this request");
    }
    return { schema, session: asked, serial, widget };
  }

  async function draw(saved: SavedWidget, image: WantedImage): Promise<DrawnCard> {
    const picture = await capture(saved.widget, { isItemAlone: image === "item" });
    return { ...saved, renderRevision, image: picture };
  }

  async function build(asked: string, serial: string, wanted: WantedImage): Promise<NativePreviewRecord> {
    const inSession = async <Result>(step: Promise<Result>): Promise<Result> => {
      const result = await step;
      if (session !== asked) throw new SessionChanged();
      return result;
    };

    const drawn = wanted ? await inSession(drawnAs(wanted).read(asked, serial)) : undefined;
    if (drawn) return { ...drawn, cached: true };

    // Who asks for the same item meanwhile finds it written down.
    const [known, wasSaved] = await toGame(async () => {
      const saved = await inSession(widgets.read(asked, serial));
      if (saved) return [saved, true] as const;
      const built = await inSession(askForWidget(asked, serial));
      await inSession(widgets.write(built));
      return [built, false] as const;
    });
    if (!wanted) return { ...known, renderRevision, cached: wasSaved };

    const card = await inSession(draw(known, wanted));
    await inSession(drawnAs(wanted).write(card));
    return { ...card, cached: false };
  }

  async function readSnapshot(serial: string, wanted: WantedImage): Promise<DrawnCard | undefined> {
    const drawn = await drawnAs(wanted).readLatest(serial);
    if (drawn) return drawn;
    const saved = await widgets.readNewest(serial);
    if (!saved) return undefined;
    const card = await draw(saved, wanted);
    await drawnAs(wanted).write(card);
    return card;
  }

  return {
    /** Finds out which run of the game is there, if it builds cards at all. */
    connect,
    /** The card as the running game builds it. */
    async get(serial: string, { image = true }: { image?: WantedImage } = {}): Promise<NativePreviewRecord> {
      const asked = session;
      if (!asked) throw new Error("Connect the native preview before requesting a card");
      if (!isExactSerial(serial)) throw new Error("Expected an exact encoded item serial");
      const key = `${asked} ${image} ${serial}`;
      if (!jobs.has(key) && jobs.size >= MOST_JOBS) throw new Error("Local preview queue is full");
      return shared(jobs, key, () => inTurn(() => build(asked, serial, image)));
    },
    /** The card from an earlier run of the game; if need be, it is drawn once more. */
    async snapshot(serial: string, wanted: WantedImage = true): Promise<NativePreviewRecord | undefined> {
      if (!isExactSerial(serial)) return undefined;
      const card = await shared(snapshots, `${wanted} ${serial}`, () => readSnapshot(serial, wanted));
      return card && { ...card, cached: true, offline: true };
    },
  };
}

/** Who asks for what is under way gets the same. */
function shared<Result>(
  running: Map<string, Promise<Result>>,
  key: string,
  start: () => Promise<Result>,
): Promise<Result> {
  const job = running.get(key) ?? start().finally(() => running.delete(key));
  running.set(key, job);
  return job;
}
