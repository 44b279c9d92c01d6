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

/** An editor that tells what it was asked. "/gone" ends it, "/busy" takes it a second. */
const moduleOf = (type: string, page: string) => `
import json, os, threading, time
from http.server import BaseHTTPRequestHandler, HTTPServer

class Handler(BaseHTTPRequestHandler):
    def do_GET(self):
        if self.path == "/gone": os._exit(3)
        if self.path == "/busy": time.sleep(1)
        body = self.rfile.read(int(self.headers.get("Content-Length") or 0)).decode()
        told = [self.command, self.path, self.headers.get("Content-Type"), self.headers.get("Origin"), body]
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
  const ask = async (path: string, body = "", headers: Record<string, string> = {}) => {
    const request = { method: body ? "POST" : "GET", headers, body: Buffer.from(body) };
    const reply = await editor.origins[EDITOR_ORIGIN](new URL(EDITOR_ORIGIN + path), request);
    return { ...reply, body: String(reply.body) };
  };
  after(editor.shutDown);
  const { tarvEditorUrl } = Object.assign({}, ...editor.handlers);
  return { ...editor, core, ask, tarvEditorUrl };
}

test("the publisher's editor is the one that page and phone get; it runs once, and until the quit", async (context) => {
  const { core, ask, tarvEditorUrl, fetchForPhone, shutDown } = editorWith(
    moduleOf("text/plain", "\uFEFF <p>His"),
  );
  const [opened] = await Promise.all([tarvEditorUrl(), tarvEditorUrl()]);
  assert.deepEqual([opened.ok, opened.hosted, opened.url], [true, true, `${EDITOR_ORIGIN}/`]);
  assert.match((await ask("/")).body, /His/);

  const headers = { Origin: EDITOR_ORIGIN, "Content-Type": "text/x-save" };
  const [told, about] = JSON.parse((await ask("//example.org/x?kind=1", "ü", headers)).body);
  assert.deepEqual(told, ["POST", "/example.org/x?kind=1", "text/x-save", null, "ü"]);
  assert.deepEqual(about.slice(1), [core.appResources, true]);
  assert.equal((await ask("/api.php", "{}", { Origin: "https://example.org" })).status, 403);

  const failed = await fetchForPhone({ route: "/api.php", method: "post", body: "{}" });
  assert.deepEqual([failed.status, failed.contentType], [500, "text/x-told"]);
  assert.deepEqual(JSON.parse(failed.body), [["POST", "/api.php", "application/json", null, "{}"], about]);
  await assert.rejects(fetchForPhone({ route: "/" }), /^Error: Unsupported editor route$/);

  context.mock.timers.enable({ apis: ["setTimeout"] });
  const saved = ask("/busy", "{}");
  const status = fetchForPhone({ route: "/zorv/status" });
  context.mock.timers.tick(60_000);
  assert.equal((await saved).status, 200, "a phone's question does not end it while it saves");
  assert.equal((await status).status, 200);
  context.mock.timers.reset();

  await assert.rejects(ask("/gone"));
  const [, [next]] = await until("another one answers", () =>
    ask("/zorv/status").then(
      ({ body }) => JSON.parse(body),
      () => undefined,
    ),
  );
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
    [moduleOf("text/html", "\uFEFF {}"), /python3: host answered not-html \(content-type text\/html\)\n/],
  ];
  await Promise.all(
    cases.map(async ([module, reason]) => {
      const { ask, tarvEditorUrl } = editorWith(module);
      const { message, ...told } = await tarvEditorUrl();
      assert.deepEqual(told, { ok: false, hosted: false, url: `${EDITOR_ORIGIN}/` });
      assert.match(message, /^Hosted Tarv editor failed; falling back to raw file view\. /);
      assert.match(message, reason);
      assert.match((await ask("/")).body, /^<!doctype html>/i);
    }),
  );
});
