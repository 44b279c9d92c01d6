/** Pictures of items, as the page asks the host for them. */

import { forPageAndPhone, type HostResult, type PageMethods } from "../../../shared/page_api.ts";
import type { CardLayout } from "./card_document.ts";

/** A picture of a card; one from a catalog has no more than its size. */
export interface CardPicture {
  ok: true;
  /** A PNG file; of an item alone, a WebP file. */
  base64: string;
  /** In pixels of the file. */
  width: number;
  height: number;
}

export interface CardCaptureResult extends CardPicture {
  cssWidth: number;
  cssHeight: number;
  layout: "expanded" | "compact";
  expandedSections: string[];
  /** Pictures and input prompts that the card lacks. */
  warnings: string[];
}

/** All of the card, nothing, or the item alone, as lists show it: that is a small part of the work, and of the memory. */
export type WantedImage = boolean | "item";

/** What the game exports of an item's card; `native_widget_card_model` checks it before it is drawn. */
export type NativeCardWidget = Readonly<Record<string, unknown>>;

/** The form of these exports; a game that names another one has nothing that we can draw. */
export const NATIVE_CARD_SCHEMA = "native-standalone-widget-v1";

export interface NativePreviewRecord {
  schema: string;
  /** Of the game's run in which the card was built. */
  session: string;
  serial: string;
  /** Changes with whatever draws cards. */
  renderRevision: string;
  widget: NativeCardWidget;
  image?: CardCaptureResult;
  cached?: boolean;
  /** Built in an earlier run of the game. */
  offline?: boolean;
}

/** A picture of this very item that a catalog has published. */
export interface CatalogCardImage {
  serial: string;
  /** This and what follows is missing when there is none. */
  state?: "ready";
  source?: "qeb" | "Vazarided";
  image?: string;
  itemCard?: { name: string };
}

export type PublishedImage = Required<Omit<CatalogCardImage, "serial">>;

/** By the item's whole code. */
export interface PublishedImages {
  /** Players have sent them in. */
  screenshots: ReadonlyMap<string, PublishedImage>;
  /** Cards that a catalog has drawn itself. */
  drawn: ReadonlyMap<string, PublishedImage>;
}

export interface NativeCardStatus extends HostResult {
  enabled?: boolean;
  schema?: string;
  session?: string;
}

/** Any record of an item; its code alone counts. */
export interface ItemWithSerial {
  serial?: string;
}

type Failure = HostResult & { ok: false };

/** Cards that the game has built. */
export const nativePreviewOperations = {
  nativeItemPreview: forPageAndPhone<
    [serial: string, wantImage?: WantedImage, layout?: CardLayout],
    | ({ ok: true } & NativePreviewRecord)
    /** `isRefusal` says that the game builds no card for now, whatever the item. */
    | (Failure & { isRefusal?: boolean })
  >(),
  beginNativePreview: forPageAndPhone<[], NativeCardStatus>(),
};

export const catalogImageOperations = {
  itemCardImages: forPageAndPhone<
    [serials: readonly string[]],
    { ok: boolean; items: CatalogCardImage[]; message?: string }
  >(),
};

export const cardPictureOperations = {
  captureNativeCard: forPageAndPhone<[card: ItemWithSerial], CardPicture | Failure>(),
  /** It asks on this computer's screen where to put the file. */
  saveNativeCardScreenshot: forPageAndPhone<
    [card: ItemWithSerial],
    { ok: true; path: string } | { ok: false; cancelled: true } | Failure
  >(),
};

declare global {
  interface ZorvApi
    extends PageMethods<typeof nativePreviewOperations>,
      PageMethods<typeof catalogImageOperations>,
      PageMethods<typeof cardPictureOperations> {}
}
