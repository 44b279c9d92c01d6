import assert from "node:assert/strict";
import { mkdirSync, writeFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { after, test } from "node:test";
import { temporaryFolder } from "../../../../test/temporary_folder.ts";
import { until } from "../../../../test/until.ts";
import type { HostCore } from "../../../host/core.ts";
import type { ItemResolver } from "../../item_resolver/host/index.ts";
import { EDITOR_ORIGIN } from "../shared/editor_host.ts";
import { tarvEditor } from "./index.ts";

/** An editor that tells what it was asked. "/gone" ends it, "/busy" keeps it from everybody else for a second. */
const moduleOf = (type: string, page: string) => `
import json, os, threading, time
from http.server import BaseHTTPRequestHandler, HTTPServer

class Handler(BaseHTTPRequestHandler):
    def do_GET(self):
        if self.path == "/gone": os._exit(3)
        if self.path == "/busy": time.sleep(1)
        body = self.rfile.read(int(self.headers.get("Content-Length") or 0)).decode()
        told = [self.command, self.path, self.headers.get("Content-Type"), body]
        about = [os.getpid(), os.environ["ZORV_DESKTOP_RESOURCES"], os.path.isfile("tarv_editor_host.py")]
        self.send_response(500 if self.path == "/api.php" else 200)
        self.send_header("Content-Type", "${type}" if self.path == "/" else "text/x-told")
        self.end_headers()
        self.wfile.write((${JSON.stringify(page)} if self.path == "/" else json.dumps([told, about])).encode())
    do_POST = do_GET
    def log_message(self, *_): pass

def start_editor_host():
    global server
    server = HTTPServer(("127.0.0.1", 0), Handler)
    threading.Thread(target=server.serve_forever, daemon=True).start()
    return f"http://127.0.0.1:{server.server_port}/"

def stop_editor_host(): server.shutdown()
`;

function editorWith(module: string) {
  const resources = temporaryFolder();
  const tools = join(resources, "resources/external_app/v22_parts_codes_fixed");
  for (const folder of [tools, join(resources, "python")]) mkdirSync(folder, { recursive: true });
  writeFileSync(join(tools, "tarv_editor_host.py"), module);
  const core = {
    toolFolder: join(resources, "python"),
    appResources: join(resources, "resources"),
    resources,
    profile: resources,
    packaged: false,
    built: (...names: string[]) => resolve("dist", ...names),
    userLanguage: {},
    pythonTools: {},
  } as HostCore;
  const editor = tarvEditor(core, {} as ItemResolver, async () => false);
  after(editor.shutDown);
  const { tarvEditorUrl } = Object.assign({}, ...editor.handlers);
  return { ...editor, core, tarvEditorUrl };
}

test("the publisher's editor is the one that page and phone get; it runs once, and until the quit", async (context) => {
  const { core, tarvEditorUrl, fetchForPhone, shutDown } = editorWith(
    moduleOf("text/plain", "\uFEFF <p>His"),
  );
  const [opened, again] = await Promise.all([tarvEditorUrl(), tarvEditorUrl()]);
  assert.deepEqual([opened.ok, opened.hosted, opened.url], [true, true, again.url]);
  const ask = (path: string) => fetch(new URL(path, opened.url)).then((reply) => reply.text());
  assert.match(await ask("/"), /His/);

  const asked = { route: "/api.php?x=1", method: "post", contentType: "text/x-save", body: "ü" };
  const failed = await fetchForPhone(asked);
  assert.deepEqual([failed.status, failed.contentType], [200, "text/x-told"]);
  const [told, about] = JSON.parse(failed.body);
  assert.deepEqual(told, ["POST", "/api.php?x=1", "text/x-save", "ü"]);
  assert.deepEqual(about.slice(1), [core.appResources, true]);
  assert.equal((await fetchForPhone({ route: "/api.php", method: "POST" })).status, 500);
  await assert.rejects(fetchForPhone({ route: "/" }), /^Error: Unsupported editor route$/);

  context.mock.timers.enable({ apis: ["setTimeout"] });
  const saved = ask("/busy");
  const status = fetchForPhone({ route: "/zorv/status" });
  context.mock.timers.tick(60_000);
  assert.match(await saved, /busy/, "a phone's question does not end it while it saves");
  assert.equal((await status).status, 200);
  context.mock.timers.reset();

  await assert.rejects(ask("/gone"));
  const [, [next]] = JSON.parse((await fetchForPhone({ route: "/zorv/status" })).body);
  assert.notEqual(next, about[0]);
  shutDown();
  await until("it has ended", () => {
    try {
      return !process.kill(next, 0);
    } catch {
      return true;
    }
  });
  assert.equal((await tarvEditorUrl()).hosted, false);
});

test("where his editor does not start, ours is there, and the player reads why", async () => {
  const cases: [module: string, reason: RegExp][] = [
    ["raise SystemExit('No room')", /python3: Tarv editor host exited \(1\)\. No room\n/],
    [
      "start_editor_host = stop_editor_host = str\nraise SystemExit",
      /python3: Tarv editor host exited \(unknown\)\.\n/,
    ],
    [
      moduleOf("application/json", "<p>"),
      /python3: host answered not-html \(content-type application\/json\)\n/,
    ],
    [
      moduleOf("text/html", "<p>").replace("/api.php", "/"),
      /python3: host answered unreachable \(HTTP 500\)\n/,
    ],
    [moduleOf("text/html", "\uFEFF {}"), /python3: host answered not-html \(content-type text\/html\)\n/],
  ];
  await Promise.all(
    cases.map(async ([module, reason]) => {
      const { origins, tarvEditorUrl } = editorWith(module);
      const { message, ...told } = await tarvEditorUrl();
      assert.deepEqual(told, { ok: false, hosted: false, url: `${EDITOR_ORIGIN}/` });
      assert.match(message, /^Hosted Tarv editor failed; falling back to raw file view\. /);
      assert.match(message, reason);
      const request = { method: "GET", headers: {}, body: Buffer.of() };
      const { body } = await origins[EDITOR_ORIGIN](new URL(EDITOR_ORIGIN), request);
      assert.match(String(body), /^<!doctype html>/i);
    }),
  );
});
