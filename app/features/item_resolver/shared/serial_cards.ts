import { forPageAndPhone, type HostResult, type PageMethods } from "../../../shared/page_api.ts";
import type { CardRecord } from "./card_record.ts";

/** How much of the game's data was found. */
export interface ResolverLoadStats {
  type_ids: number;
  legit_parts: number;
  perk_parts: number;
  naming_mfgs: number;
  naming_strategies: number;
  part_meta: number;
  inv_name_parts: number;
  shield_name_rows: number;
  attributes: number;
  datatables: number;
  inv_roots: number;
  qeb_path: string;
  legit_path: string;
}

export interface SerialCardRow {
  ok: boolean;
  /** The item's code; empty for one that was given as text. */
  serial: string;
  /** Missing when the code could not be read. */
  human?: string;
  card: CardRecord | null;
  message: string;
  /** The tools could not look at the code: it may be an item's all the same. */
  isUnread?: boolean;
}

export interface SerialCardResolveResult {
  ok: boolean;
  /** One for each different item that was asked for, in the order of their first appearance. */
  cards: SerialCardRow[];
  stats?: ResolverLoadStats;
  message: string;
}

/** Items as codes or as the texts that codes hold. */
export interface SerialCardRequest {
  serials?: readonly string[];
  serial?: string;
  human?: string;
  text?: string;
  clearCache?: boolean;
  bustCache?: boolean;
}

/** Whether each line's item can be given another level. */
export interface SerialDecodeCheckResult extends HostResult {
  total?: number;
  results?: { ok: boolean; message: string }[];
}

export const serialCardOperations = {
  serialCardResolve: forPageAndPhone<[payload?: SerialCardRequest], SerialCardResolveResult>(),
  serialDecodeCheck: forPageAndPhone<
    [input?: string | { text?: string; level?: number | string }],
    SerialDecodeCheckResult
  >(),
};

declare global {
  interface ZorvApi extends PageMethods<typeof serialCardOperations> {}
}
