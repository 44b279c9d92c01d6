import type { Readable, Writable } from "node:stream";
import type { ProtocolMapping } from "devtools-protocol/types/protocol-mapping.js";
import { createListeners } from "../shared/listeners.ts";

type Commands = ProtocolMapping.Commands;
type Events = ProtocolMapping.Events;
type ParamsOf<Method extends keyof Commands> = Commands[Method]["paramsType"];
type EventOf<Name extends keyof Events> = Events[Name][0];

/** One conversation with the browser: with the browser as a whole, or with one of its pages. */
export interface DevtoolsSession {
  send<Method extends keyof Commands>(
    method: Method,
    ...params: ParamsOf<Method>
  ): Promise<Commands[Method]["returnType"]>;
  on<Name extends keyof Events>(event: Name, listener: (event: EventOf<Name>) => void): () => void;
  /** The conversation with a page or frame that this one has told of. */
  attached(sessionId: string): DevtoolsSession;
}

interface Message {
  id?: number;
  method?: string;
  params?: unknown;
  sessionId?: string;
  result?: unknown;
  error?: { message: string };
}

interface Waiting {
  method: string;
  resolve(result: unknown): void;
  reject(error: Error): void;
}

const BROWSER = "";

/**
 * Speaks the DevTools protocol over the browser's pipe: JSON messages, each ended by a zero byte.
 * A pipe, unlike a port, can be reached by no other program.
 */
export function connectDevtools(toBrowser: Writable, fromBrowser: Readable): DevtoolsSession {
  const waiting = new Map<number, Waiting>();
  const listeners = createListeners<string, never>();
  let lastId = 0;
  let gone = false;

  const receive = (message: Message): void => {
    if (message.id !== undefined) {
      const call = waiting.get(message.id);
      waiting.delete(message.id);
      if (message.error) call?.reject(new Error(`${call.method}: ${message.error.message}`));
      else call?.resolve(message.result);
      return;
    }
    listeners.tell(`${message.sessionId ?? BROWSER} ${message.method}`, message.params as never);
  };

  let partial: Buffer[] = [];
  fromBrowser.on("data", (chunk: Buffer) => {
    let start = 0;
    for (let end = chunk.indexOf(0); end >= 0; end = chunk.indexOf(0, start)) {
      partial.push(chunk.subarray(start, end));
      const text = Buffer.concat(partial).toString();
      partial = [];
      start = end + 1;
      receive(JSON.parse(text) as Message);
    }
    if (start < chunk.length) partial.push(chunk.subarray(start));
  });

  const end = () => {
    gone = true;
    for (const call of waiting.values()) call.reject(new Error(`${call.method}: the browser has gone`));
    waiting.clear();
  };
  fromBrowser.once("close", end);
  // A browser that dies resets both ends.
  fromBrowser.on("error", end);
  toBrowser.on("error", end);

  const session = (sessionId: string): DevtoolsSession => ({
    send: (method, ...[params]) =>
      new Promise((resolve, reject) => {
        if (gone) return reject(new Error(`${method}: the browser has gone`));
        const id = ++lastId;
        waiting.set(id, { method, resolve, reject });
        const address = sessionId === BROWSER ? {} : { sessionId };
        toBrowser.write(`${JSON.stringify({ id, method, params, ...address })}\0`);
      }),
    on: (event, listener) => listeners.on(`${sessionId} ${event}`, listener),
    attached: session,
  });

  return session(BROWSER);
}
