import { once } from "node:events";
import { connect, type Socket } from "node:net";
import { posix } from "node:path";
import { messageOf } from "../../../shared/errors.ts";
import { createListeners } from "../../../shared/listeners.ts";
import type { Machine } from "../machine.ts";
import { decode, encode, type Variant } from "./values.ts";

const GREETING_MS = 10_000;

const CALL = 1;
const RETURN = 2;
const ERROR = 3;
const SIGNAL = 4;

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
const LITTLE_ENDIAN = 0x6c;
const VERSION = 1;

type Header = { [Name in keyof typeof FIELDS]?: Name extends "answers" ? number : string };

interface Message extends Header {
  kind: number;
  serial: number;
  values: unknown[];
}

/** Values with the signature that tells their types. */
export type Typed = readonly [signature: string, ...values: unknown[]];

/** Whom a call is for: a program, one of its objects, and there one method of one interface. */
interface Address {
  to: string;
  path: string;
  api: string;
  member: string;
}

interface BusInterface {
  properties: Readonly<Record<string, Variant>>;
  /** Each gives its answer, if it has one. */
  methods: Readonly<Record<string, (...values: never[]) => Typed | undefined>>;
}

/** What other programs find at one of our paths, by the interfaces' names. */
export type BusObject = Readonly<Record<string, BusInterface>>;

interface Waiting {
  resolve(values: unknown[]): void;
  reject(error: Error): void;
}

export type Bus = Awaited<ReturnType<typeof connectSessionBus>>;

const DAEMON = { to: "org.freedesktop.DBus", path: "/org/freedesktop/DBus", api: "org.freedesktop.DBus" };
const PROPERTIES = "org.freedesktop.DBus.Properties";

/** Where the programs of a Linux desktop talk to each other. */
export async function connectSessionBus({ env }: Pick<Machine, "env">) {
  const socket = connect(sessionBusPath(env));
  await once(socket, "connect");
  await introduce(socket);

  const waiting = new Map<number, Waiting>();
  const objects = new Map<string, BusObject>();
  const signals = createListeners<string, unknown[]>();
  let lastSerial = 0;

  function send(kind: number, header: Header, [signature, ...values]: Typed = [""]): number {
    const body = encode(signature, values);
    const fields = Object.entries({ ...header, ...(signature && { signature }) }).map(([name, value]) => {
      const [number, type] = FIELDS[name as keyof Header];
      return [number, [type, value]];
    });
    const serial = ++lastSerial;
    const head = encode(HEAD, [LITTLE_ENDIAN, kind, 0, VERSION, body.length, serial, fields]);
    socket.write(Buffer.concat([head, Buffer.alloc(-head.length & 7), body]));
    return serial;
  }

  function answerOf({ path = "", api = "", member = "", values }: Message): Typed | undefined {
    const object = objects.get(path) ?? {};
    const [of, name] = values.map(String);
    const properties = object[of ?? ""]?.properties ?? {};
    if (api === PROPERTIES && member === "GetAll") return ["a{sv}", properties];
    if (api === PROPERTIES && member === "Get") return ["v", properties[name ?? ""]];
    const method = object[api]?.methods[member];
    if (!method) throw new Error(`${path} has no ${api}.${member}`);
    return method(...(values as never[]));
  }

  function receive(message: Message): void {
    const { kind, serial, from = "", api, member, answers = 0, error, values } = message;
    if (kind === CALL) {
      const header = { to: from, answers: serial };
      try {
        send(RETURN, header, answerOf(message));
      } catch (error) {
        send(ERROR, { ...header, error: "org.freedesktop.DBus.Error.Failed" }, ["s", messageOf(error)]);
      }
    } else if (kind === SIGNAL) {
      signals.tell(`${api}.${member}`, values);
    } else {
      if (kind === RETURN) waiting.get(answers)?.resolve(values);
      else waiting.get(answers)?.reject(new Error(`${error}: ${values[0]}`));
      waiting.delete(answers);
    }
  }

  let received = Buffer.alloc(0);
  socket.on("data", (bytes) => {
    received = Buffer.concat([received, bytes]);
    for (let size = sizeOfFirst(received); size <= received.length; size = sizeOfFirst(received)) {
      receive(readMessage(received.subarray(0, size)));
      received = received.subarray(size);
    }
  });
  socket.on("error", () => {});
  const closed = new Promise<void>((resolve) => {
    socket.once("close", () => {
      for (const { reject } of waiting.values()) reject(new Error("The desktop's bus has gone"));
      waiting.clear();
      resolve();
    });
  });

  const call = (address: Address, ...typed: Typed | []): Promise<unknown[]> =>
    new Promise((resolve, reject) => {
      const [signature = "", ...values] = typed;
      waiting.set(send(CALL, address, [signature, ...values]), { resolve, reject });
    });
  await call({ ...DAEMON, member: "Hello" });

  return {
    call,
    closed,
    /** Others find us under this name. */
    takeName: (name: string) => call({ ...DAEMON, member: "RequestName" }, "su", name, 0),
    serve: (path: string, object: BusObject) => void objects.set(path, object),
    /** Runs whenever a program of this name has come. */
    async onArrival(name: string, arrived: () => void): Promise<void> {
      signals.on(`${DAEMON.api}.NameOwnerChanged`, ([changed, , owner]) => {
        if (changed === name && owner) arrived();
      });
      const rule = `type='signal',interface='${DAEMON.api}',member='NameOwnerChanged',arg0='${name}'`;
      await call({ ...DAEMON, member: "AddMatch" }, "s", rule);
    },
    close: () => void socket.destroy(),
  };
}

/** The system has already told the bus which user we are. */
async function introduce(socket: Socket): Promise<void> {
  const user = Buffer.from(`${process.getuid?.()}`).toString("hex");
  socket.write(`\0AUTH EXTERNAL ${user}\r\n`);
  const [answer] = await once(socket, "data", { signal: AbortSignal.timeout(GREETING_MS) });
  if (!`${answer}`.startsWith("OK")) throw new Error(`The desktop's bus says ${answer}`);
  socket.write("BEGIN\r\n");
}

const FIXED_HEAD_BYTES = 16;

const bodyStart = (message: Buffer): number => (FIXED_HEAD_BYTES + message.readUInt32LE(12) + 7) & ~7;

/** More than there can be, until the message's head has come. */
const sizeOfFirst = (received: Buffer): number =>
  received.length < FIXED_HEAD_BYTES
    ? Number.POSITIVE_INFINITY
    : bodyStart(received) + received.readUInt32LE(4);

function readMessage(bytes: Buffer): Message {
  const [, kind, , , , serial, fields] = decode(HEAD, bytes) as [
    0,
    number,
    0,
    0,
    0,
    number,
    [number, unknown][],
  ];
  const names = Object.entries(FIELDS);
  const header: Header = Object.fromEntries(
    fields.map(([number, value]) => [names.find(([, [known]]) => known === number)?.[0], value]),
  );
  return {
    ...header,
    kind,
    serial,
    values: decode(header.signature ?? "", bytes.subarray(bodyStart(bytes))),
  };
}

export function sessionBusPath(env: Machine["env"]): string {
  const addresses =
    env.DBUS_SESSION_BUS_ADDRESS || `unix:path=${posix.join(env.XDG_RUNTIME_DIR ?? "/", "bus")}`;
  const [, kind, place = ""] = /(?:^|;)unix:(?:[^;]*,)?(path|abstract)=([^,;]+)/.exec(addresses) ?? [];
  if (!kind) throw new Error(`The desktop's bus has an address of another kind: ${addresses}`);
  return (kind === "abstract" ? "\0" : "") + decodeURIComponent(place);
}
