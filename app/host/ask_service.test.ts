import assert from "node:assert/strict";
import { test } from "node:test";
import { startLoopbackServer } from "../../practice/services/loopback_server.ts";
import { askService } from "./ask_service.ts";

test("a service may be slow, but not silent", async () => {
  const service = await startLoopbackServer((request, response) => {
    response.write("a");
    if (request.url === "/silent") return;
    const parts = setInterval(() => response.write("a"), 20);
    setTimeout(() => {
      clearInterval(parts);
      response.end(request.headers["user-agent"]);
    }, 700);
  });
  try {
    const { reply, body } = await askService(`${service.address}/slow`, {}, 500);
    assert.equal(reply.status, 200);
    assert.match(body.toString(), /^a{3,}Plovrix\/1\.0$/);
    await assert.rejects(
      askService(`${service.address}/silent`, {}, 50),
      /^Error: 127.* has stopped answering\.$/,
    );
  } finally {
    await service.stop();
  }

  const gone = await startLoopbackServer(() => {});
  await gone.stop();
  await assert.rejects(askService(gone.address), /ECONNREFUSED/);
});
