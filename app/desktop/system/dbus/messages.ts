import { decode, encode } from "./values.ts";

export const CALL = 1;
export const RETURN = 2;
export const ERROR = 3;
export const SIGNAL = 4;

/** A message's header: the number and the type of each field. */
const FIELDS = {
  path: [1, "o"],
  api: [2, "s"],
  member: [3, "s"],
  error: [4, "s"],
  answers: [5, "u"],
  to: [6, "s"],
  from: [7, "s"],
  signature: [8, "g"],
} as const;
const HEAD = "yyyyuua(yv)";
const FIXED_HEAD_BYTES = 16;
const LITTLE_ENDIAN = 0x6c;
const VERSION = 1;

export type Header = { [Name in keyof typeof FIELDS]?: Name extends "answers" ? number : string };

export interface Message extends Header {
  kind: number;
  serial: number;
  values: unknown[];
}

/** Values with the signature that tells their types. */
export type Typed = readonly [signature: string, ...values: unknown[]];

export function writeMessage(kind: number, serial: number, header: Header, typed: Typed = [""]): Buffer {
  const [signature, ...values] = typed;
  const body = encode(signature, values);
  const fields = Object.entries({ ...header, ...(signature && { signature }) }).map(([name, value]) => {
    const [number, type] = FIELDS[name as keyof Header];
    return [number, [type, value]];
  });
  const head = encode(HEAD, [LITTLE_ENDIAN, kind, 0, VERSION, body.length, serial, fields]);
  return Buffer.concat([head, Buffer.alloc(-head.length & 7), body]);
}

const bodyStart = (message: Buffer): number => (FIXED_HEAD_BYTES + message.readUInt32LE(12) + 7) & ~7;

/** More than there can be, until the message's head has come. */
export const sizeOfFirst = (received: Buffer): number =>
  received.length < FIXED_HEAD_BYTES
    ? Number.POSITIVE_INFINITY
    : bodyStart(received) + received.readUInt32LE(4);

export function readMessage(bytes: Buffer): Message {
  const [, kind, , , , serial, fields] = decode(HEAD, bytes);
  const names = Object.entries(FIELDS);
  const nameOf = (number: number) => names.find(([, [known]]) => known === number)?.[0];
  const header: Header = Object.fromEntries(
    (fields as [number, unknown][]).map(([number, value]) => [nameOf(number), value]),
  );
  const values = decode(header.signature ?? "", bytes.subarray(bodyStart(bytes)));
  return { ...header, kind: Number(kind), serial: Number(serial), values };
}
