import assert from "node:assert/strict";
import { once } from "node:events";
import { type AddressInfo, createServer, type Socket } from "node:net";
import { type TestContext, test } from "node:test";
import { exchangeJson } from "./json_exchange.ts";

/** A peer that sees each request as it is on the wire, and answers with whatever bytes it likes. */
async function startPeer(t: TestContext, answer: (socket: Socket) => void) {
  const requests: string[] = [];
  const sockets = new Set<Socket>();
  const server = createServer((socket) => {
    sockets.add(socket);
    socket.on("error", () => {});
    socket.once("data", (bytes) => {
      requests.push(String(bytes));
      answer(socket);
    });
  });
  server.listen(0, "127.0.0.1");
  await once(server, "listening");
  t.after(() => {
    for (const socket of sockets) socket.destroy();
    server.close();
  });
  return { url: `http://127.0.0.1:${(server.address() as AddressInfo).port}/action`, requests };
}

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

test("an exchange carries its text whole, each over a connection of its own", async (t) => {
  const reply = Buffer.from('{"name":"Zoë"}');
  const { url, requests } = await startPeer(t, async (socket) => {
    socket.write(`HTTP/1.1 202 Accepted\r\nContent-Length: ${reply.length}\r\n\r\n`);
    socket.write(reply.subarray(0, 12));
    await pause(20); // The two bytes of one letter arrive apart.
    socket.write(reply.subarray(12));
  });

  // A GET too: Node by itself would send the body without its length.
  for (const method of ["GET", "POST"]) {
    const exchange = { url, method, headers: { "X-Of": "test" }, body: '{"é":1}', timeoutMs: 20_000 };
    assert.deepEqual(await exchangeJson(exchange), { status: 202, text: '{"name":"Zoë"}' });
  }
  assert.equal(requests.length, 2);
  for (const seen of requests) {
    assert.match(seen, /^(GET|POST) \/action HTTP/);
    assert.match(seen, /\r\nContent-Type: application\/json\r\nX-Of: test\r\nContent-Length: 8\r\n/);
    assert.match(seen, /\r\n\r\n\{"é":1\}$/);
  }
});

const head = "HTTP/1.1 200 OK\r\nContent-Length: 20\r\n\r\n";

const TOO_LATE = /no complete reply within 150 ms/;

const brokenPeers: Record<string, [answer: (socket: Socket) => void, failure: RegExp]> = {
  "says nothing": [() => {}, TOO_LATE],
  "stops within the body": [(socket) => socket.write(`${head}{"ok":`), TOO_LATE],
  "drips for ever": [
    async (socket) => {
      socket.write("HTTP/1.1 200 OK\r\n\r\n");
      while (socket.writable) {
        socket.write(" ");
        await pause(20);
      }
    },
    TOO_LATE,
  ],
  "hangs up at once": [(socket) => socket.destroy(), /hang up|ECONNRESET/],
  "hangs up within the body": [(socket) => socket.end(`${head}{"ok":`), /aborted/],
  "speaks another language": [(socket) => socket.end("SSH-2.0-x\r\n"), /Parse Error/],
  "leads elsewhere": [
    (socket) => socket.write("HTTP/1.1 307 Go\r\nLocation: /status\r\nContent-Length: 0\r\n\r\n"),
    /HTTP 307/,
  ],
};

for (const [name, [answer, failure]] of Object.entries(brokenPeers)) {
  test(`a peer that ${name} is a failure, heard once and in time`, async (t) => {
    const { url } = await startPeer(t, answer);
    const timeoutMs = failure === TOO_LATE ? 150 : 20_000;
    await assert.rejects(exchangeJson({ url, timeoutMs }), failure);
  });
}

test("an endless reply is cut off before it fills the memory", async (t) => {
  const { url } = await startPeer(t, (socket) => {
    const part = Buffer.alloc(4 * 1024 * 1024, " ");
    const pour = () => {
      while (socket.write(part));
    };
    socket.on("drain", pour);
    socket.write("HTTP/1.1 200 OK\r\n\r\n");
    pour();
  });
  await assert.rejects(exchangeJson({ url, timeoutMs: 20_000 }), /too long/);
});
