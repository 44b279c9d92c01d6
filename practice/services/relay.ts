/** The practice relay: it brings a phone and a computer together, and keeps all that it sees, for whoever looks for secrets. */

import { once } from "node:events";
import type { IncomingMessage } from "node:http";
import { text } from "node:stream/consumers";
import { type WebSocket, WebSocketServer } from "ws";
import { sha256 } from "../../app/shared/sha256.ts";
import { startLoopbackServer } from "./loopback_server.ts";

interface Room {
  /** Of the token with which the phone comes. */
  phoneHash: string;
  computer?: WebSocket;
}

export type PracticeRelay = Awaited<ReturnType<typeof startRelay>>;

const ANSWER_MS = 30_000;

const secretOf = ({ headers }: IncomingMessage): string =>
  (headers.authorization ?? "").replace("Bearer ", "");

export async function startRelay() {
  const rooms = new Map<string, Room>();
  const seen: string[] = [];
  const sockets = new WebSocketServer({ noServer: true });
  let lastFrame = 0;
  let refusal: number | undefined;
  let isDeaf = false;

  /** Whoever knows the text that the room is named after owns it. */
  const owns = async (request: IncomingMessage, name: string) => (await sha256(secretOf(request))) === name;

  async function passOn(computer: WebSocket, packet: unknown): Promise<unknown> {
    const id = ++lastFrame;
    computer.send(JSON.stringify({ id, packet }));
    const signal = AbortSignal.timeout(ANSWER_MS);
    for (;;) {
      const [said] = await once(computer, "message", { signal });
      const frame = JSON.parse(String(said));
      if (frame.id === id) return frame.packet;
    }
  }

  async function answerTo(request: IncomingMessage): Promise<[status: number, answer?: unknown]> {
    const body = await text(request);
    seen.push(`${request.method} ${request.url} ${body}`);
    const [, name = "", route] = /^\/room\/([0-9a-f]{64})\/(\w+)$/.exec(request.url ?? "") ?? [];
    const room = rooms.get(name);
    if (route === "phone") {
      if ((await sha256(secretOf(request))) !== room?.phoneHash) return [401];
      if (!room.computer) return [503];
      return [200, await passOn(room.computer, JSON.parse(body))];
    }
    if (!(await owns(request, name))) return [401];
    if (refusal) return [refusal];
    if (route === "register") rooms.set(name, { ...room, phoneHash: JSON.parse(body).phoneHash });
    else if (route === "revoke") rooms.delete(name);
    else return [404];
    return [200, {}];
  }

  const server = await startLoopbackServer(
    async (request, response) => {
      const [status, answer] = await answerTo(request).catch((): [number] => [504]);
      response.writeHead(status, { "Content-Type": "application/json" }).end(JSON.stringify(answer));
    },
    async (request, socket, head) => {
      const [, name = ""] = /^\/room\/([0-9a-f]{64})\/host$/.exec(request.url ?? "") ?? [];
      const room = rooms.get(name);
      if (!room || !(await owns(request, name))) return void socket.end("HTTP/1.1 401 Unauthorized\r\n\r\n");
      sockets.handleUpgrade(request, socket, head, (computer) => {
        room.computer = computer;
        computer.on("message", (said) => {
          seen.push(String(said));
          if (!isDeaf && JSON.parse(String(said)).type === "ping") computer.send('{"type":"pong"}');
        });
        computer.once("close", () => {
          if (room.computer === computer) delete room.computer;
        });
      });
    },
  );

  return {
    ...server,
    /** All that has passed through. */
    seen: seen as readonly string[],
    rooms: rooms as ReadonlyMap<string, Room>,
    /** Says something to every computer, as a relay that can't be trusted would. */
    say(text: string | Buffer): void {
      for (const computer of sockets.clients) computer.send(text);
    },
    /** Answers the computers' requests with this status, until it is taken back. */
    refuse(status: number | undefined): void {
      refusal = status;
    },
    /** No longer answers a ping, as after a cable was pulled. */
    goDeaf(deaf: boolean): void {
      isDeaf = deaf;
    },
    cutLinks(): void {
      for (const computer of sockets.clients) computer.terminate();
    },
    async stop(): Promise<void> {
      for (const computer of sockets.clients) computer.terminate();
      await server.stop();
    },
  };
}
