import assert from "node:assert/strict";
import { once } from "node:events";
import type { ServerResponse } from "node:http";
import { after, test } from "node:test";
import { setFlagsFromString } from "node:v8";
import { runInNewContext } from "node:vm";
import { gzipSync } from "node:zlib";
import { startLoopbackServer } from "../../../practice/services/loopback_server.ts";
import { AnswerLost, askService, hearService } from "./ask_service.ts";

const answers: Record<string, (response: ServerResponse) => unknown> = {
  "/whole": (response) => response.end(response.req.headers["user-agent"]),
  "/silent": () => {},
  "/drop by drop": (response) => {
    const drops = setInterval(() => response.write("a"), 5);
    response.on("close", () => clearInterval(drops));
  },
  "/stuck": (response) => response.write("a"),
  "/packed": (response) =>
    response.setHeader("Content-Encoding", "gzip").end(gzipSync(Buffer.alloc(5_000_000))),
  "/broken": (response) => response.write("a", () => response.destroy()),
};
const endings = new Map<string, Promise<unknown>>();
const service = await startLoopbackServer((request, response) => {
  const path = decodeURI(request.url ?? "");
  endings.set(path, once(response, "close"));
  answers[path]?.(response);
});
after(service.stop);

const limits = { withinMs: 30_000, largest: 1_000_000 };

test("an answer arrives whole", async () => {
  const { reply, body } = await askService(`${service.address}/whole`, limits);
  assert.deepEqual([reply.status, body.toString()], [200, "Plovrix/1.0"]);
});

test("no answer takes more time or memory than it was given, and none is waited for after that", async () => {
  setFlagsFromString("--expose-gc");
  const collecting = setInterval(runInNewContext("gc"), 50);
  const late = /^Error: 127\.0\.0\.1:\d+ has not answered in time\.$/;
  const cases: [path: string, withinMs: number, problem: RegExp][] = [
    ["/silent", 1000, late],
    ["/drop by drop", 1000, late],
    ["/stuck", 1000, late],
    ["/packed", 30_000, /too large/],
    ["/broken", 30_000, /can't be reached \(UND_ERR_SOCKET\)/],
  ];
  const asked = cases.map(async ([path, withinMs, problem]) => {
    const { address } = service;
    const lost = await askService(address + path, { ...limits, withinMs }).catch((error) => error);
    assert.ok(lost instanceof AnswerLost, path);
    assert.match(String(lost), problem);
    await endings.get(path);
  });
  // Without redirections, Node.js itself would not end this one.
  const direct = { withinMs: 1000, redirect: "error" } as const;
  const heard = hearService(`${service.address}/stuck`, direct, async (_reply, parts) => {
    for await (const part of parts) assert.equal(part.length, 1);
  });
  await assert.rejects(heard, late);
  await Promise.all(asked);
  clearInterval(collecting);
});

test("whoever asked may stop, and hears of a service that is not there", async () => {
  const stop = new AbortController();
  const asked = askService(`${service.address}/stuck`, { ...limits, stop: stop.signal });
  setTimeout(() => stop.abort(new Error("Not needed any more")), 20);
  await assert.rejects(asked, /Not needed/);
  await assert.rejects(askService(service.address, { ...limits, stop: stop.signal }), /Not needed/);

  const gone = await startLoopbackServer(() => {});
  await gone.stop();
  await assert.rejects(askService(gone.address, limits), (error) => {
    assert.ok(!(error instanceof AnswerLost));
    return /ECONNREFUSED/.test(String(error));
  });
});
