import { once } from "node:events";
import { connect, type Socket } from "node:net";
import { posix } from "node:path";
import { messageOf } from "../../../shared/errors.ts";
import { createListeners } from "../../../shared/listeners.ts";
import type { Machine } from "../machine.ts";
import {
  CALL,
  ERROR,
  type Header,
  type Message,
  RETURN,
  readMessage,
  SIGNAL,
  sizeOfFirst,
  type Typed,
  writeMessage,
} from "./messages.ts";
import type { Variant } from "./values.ts";

const GREETING_MS = 10_000;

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
type BusObject = Readonly<Record<string, BusInterface>>;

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

  function send(kind: number, header: Header, typed?: Typed): number {
    socket.write(writeMessage(kind, ++lastSerial, header, typed));
    return lastSerial;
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
      const message = received.subarray(0, size);
      received = received.subarray(size);
      receive(readMessage(message));
    }
  });
  socket.on("error", () => {});
  socket.once("close", () => {
    for (const { reject } of waiting.values()) reject(new Error("The desktop's bus has gone"));
  });

  const call = (address: Address, ...typed: Typed | []): Promise<unknown[]> =>
    new Promise((resolve, reject) => {
      const [signature = "", ...values] = typed;
      waiting.set(send(CALL, address, [signature, ...values]), { resolve, reject });
    });
  await call({ ...DAEMON, member: "Hello" });

  return {
    call,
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

function sessionBusPath(env: Machine["env"]): string {
  const addresses =
    env.DBUS_SESSION_BUS_ADDRESS || `unix:path=${posix.join(env.XDG_RUNTIME_DIR ?? "/", "bus")}`;
  const [, kind, place = ""] = /(?:^|;)unix:(?:[^;]*,)?(path|abstract)=([^,;]+)/.exec(addresses) ?? [];
  if (!kind) throw new Error(`The desktop's bus has an address of another kind: ${addresses}`);
  return (kind === "abstract" ? "\0" : "") + decodeURIComponent(place);
}
