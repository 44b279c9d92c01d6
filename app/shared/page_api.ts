/**
 * What the page may ask of the host, as types.
 *
 * A feature lists its operations in a table, says for each how the paired phone may use it, and gives
 * the host one handler a row. The page's `zorv` object, the host's registry and the phone's contract all
 * follow from these tables.
 */

import type { Unpacked } from "./packed_reply.ts";

/** "same": as the page does; "narrowed": through a handler of its own; "refused": not at all. */
type PhoneRule = "same" | "narrowed" | "refused";

interface Operation<
  Args extends unknown[] = unknown[],
  Reply = unknown,
  Phone extends PhoneRule = PhoneRule,
> {
  readonly phone: Phone;
  /** Never set: carries the types of one call. */
  readonly call?: (...args: Args) => Reply;
}

export const forPageAndPhone = <Args extends unknown[], Reply>(): Operation<Args, Reply, "same"> => ({
  phone: "same",
});
export const narrowedForPhone = <Args extends unknown[], Reply>(): Operation<Args, Reply, "narrowed"> => ({
  phone: "narrowed",
});
export const forPageOnly = <Args extends unknown[], Reply>(): Operation<Args, Reply, "refused"> => ({
  phone: "refused",
});

export type OperationTable = Readonly<Record<string, Operation<never, unknown>>>;

export type CallOf<O> = O extends Operation<infer Args, infer Reply> ? (...args: Args) => Reply : never;

/** The page's side of a table: every operation answers with a promise of its one reply. */
export type PageMethods<Table> = {
  [Name in keyof Table]: CallOf<Table[Name]> extends (...args: infer Args) => infer Reply
    ? (...args: Args) => Promise<Unpacked<Reply>>
    : never;
};

/** A message that the host sends by itself, to the page and to the phone. */
interface Notification<Payload = unknown> {
  readonly payload?: Payload;
}

export const notification = <Payload>(): Notification<Payload> => ({});

export type NotificationTable = Readonly<Record<string, Notification>>;

export type PayloadOf<N> = N extends Notification<infer Payload> ? Payload : never;

/** The page's side: each subscription returns its own undo. */
export type PageSubscriptions<Table> = {
  [Name in keyof Table]: (callback: (payload: PayloadOf<Table[Name]>) => void) => () => void;
};

/** The convention of replies: what went wrong arrives as data, in a sentence for the user. */
export interface HostResult {
  ok: boolean;
  message?: string;
  canceled?: boolean;
  /** It is done, but for what the message names. */
  isPartial?: boolean;
}

declare global {
  /** Every table adds its methods here, beside its declaration. */
  interface ZorvApi {
    /** The path of a file that the user dropped or picked; empty when it has none. */
    getPathForFile(file: unknown): string;
  }
}
