import assert from "node:assert/strict";
import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { after, test } from "node:test";
import { temporaryFolder } from "../../../../test/temporary_folder.ts";
import { until } from "../../../../test/until.ts";
import { EDITOR_ORIGIN } from "../shared/editor_host.ts";
import { createEditorProcess, type EditorProcess, looksLikeEditorHtml } from "./editor_process.ts";
import { createEditorFetch, serveEditor } from "./editor_requests.ts";

const folder = temporaryFolder();
const pageFile = join(folder, "page.html");
writeFileSync(pageFile, "<p>The bare page</p>");

/** An editor that tells what it was asked. "/gone" ends it. */
const server = (contentType: string) => `
import json, os, threading, time
from http.server import BaseHTTPRequestHandler, HTTPServer

class Handler(BaseHTTPRequestHandler):
    def do_GET(self):
        if self.path == "/gone": os._exit(3)
        body = self.rfile.read(int(self.headers.get("Content-Length") or 0)).decode()
        told = json.dumps([self.command, self.path, self.headers.get("Origin"), body, os.getpid()])
        self.send_response(500 if self.path == "/api.php" else 200)
        self.send_header("Content-Type", "${contentType}" if self.path == "/" else "text/x-told")
        self.end_headers()
        self.wfile.write(("<p>Editor" if self.path == "/" else told).encode())
    do_POST = do_GET
    def log_message(self, *_): pass

def start_editor_host():
    server = HTTPServer(("127.0.0.1", 0), Handler)
    threading.Thread(target=server.serve_forever, daemon=True).start()
    address = f"http://127.0.0.1:{server.server_port}"
    # It may arrive in parts.
    print("Ready at " + address[:-2], end="", flush=True)
    time.sleep(0.1)
    return address[-2:]

def stop_editor_host(): pass
`;

const editors: EditorProcess[] = [];
after(() => {
  for (const { stop } of editors) stop();
});

function editorOf(module: string, candidates = ["python3"]): EditorProcess {
  const toolFolder = join(folder, String(editors.length));
  mkdirSync(toolFolder);
  writeFileSync(join(toolFolder, "tarv_editor_host.py"), module);
  const editor = createEditorProcess({ toolFolder, resources: folder, pythonCandidates: () => candidates });
  editors.push(editor);
  return editor;
}

const asked = (body = "", headers = {}) => ({
  method: body ? "POST" : "GET",
  headers,
  body: Buffer.from(body),
});

async function told(reply: ReturnType<ReturnType<typeof serveEditor>>) {
  const { status, body } = await reply;
  return { status, body: String(body) };
}

test("one editor runs for everybody, and is started again when it has gone", async () => {
  const editor = editorOf(server("text/html"));
  const serve = serveEditor(editor, pageFile);
  const ask = (path: string, ...request: Parameters<typeof asked>) =>
    told(serve(new URL(`${EDITOR_ORIGIN}${path}`), asked(...request)));
  assert.match((await ask("/")).body, /The bare page/);

  const [first, second] = await Promise.all([editor.start(), editor.start()]);
  assert.equal(first, second);
  assert.equal(await editor.start(), first);
  assert.match((await ask("/")).body, /Editor/);

  const { status, body } = await ask("//example.org/x?kind=1", "ü");
  const [method, path, origin, sent, pid] = JSON.parse(body);
  assert.deepEqual(
    [status, method, path, origin, sent],
    [200, "POST", "/example.org/x?kind=1", EDITOR_ORIGIN, "ü"],
  );
  assert.equal((await ask("/api.php", "{}", { Origin: "https://example.org" })).status, 403);

  const gone = await ask("/gone");
  assert.equal(gone.status, 502);
  assert.match(JSON.parse(gone.body).error, /does not answer. Try it once more/);
  await until("its end is noticed", () => !editor.address());
  const again = await ask("/zorv/status");
  assert.equal(again.status, 200);
  assert.notEqual(JSON.parse(again.body)[4], pid);
});

test("a phone reaches the editor's routes, as they are written there", async () => {
  const editorFetch = createEditorFetch(editorOf(server("text/html")));
  const refusals: [request: unknown, message: RegExp][] = [
    [undefined, /^Invalid editor route$/],
    [{ route: "api.php", method: "POST" }, /^Invalid editor route$/],
    [{ route: "//x/api.php", method: "POST" }, /^Invalid editor route$/],
    [{ route: "/\\x/api.php", method: "POST" }, /^Invalid editor route$/],
    [{ route: "/api.php" }, /^Unsupported editor route$/],
    [{ route: "/%61pi.php", method: "POST" }, /^Unsupported editor route$/],
    [{ route: "/zorv/deliver", method: "PUT" }, /^Unsupported editor route$/],
    [{ route: "/" }, /^Unsupported editor route$/],
  ];
  for (const [request, message] of refusals) {
    await assert.rejects(editorFetch(request), { message }, JSON.stringify(request));
  }
  const data = await editorFetch({ route: "/x/../LegitItems/nexus_data_proxy.php?kind=13" });
  assert.deepEqual([data.status, data.contentType], [200, "text/x-told"]);
  assert.equal(JSON.parse(data.body)[1], "/LegitItems/nexus_data_proxy.php?kind=13");
  const failed = await editorFetch({ route: "/api.php", method: "post", body: "{}" });
  assert.deepEqual([failed.status, JSON.parse(failed.body)[3]], [500, "{}"]);
});

test("what keeps the editor from starting is told for each interpreter", async () => {
  const missing = join(folder, "no-python");
  const cases: [module: string, candidates: string[], message: RegExp][] = [
    ["", [missing], /^This needs Python 3\. .*\n.*no-python: spawn .* ENOENT$/],
    [
      "import sys; sys.exit('No room')",
      [missing, "python3"],
      /ENOENT\npython3: Tarv editor host exited \(1\)\. No room$/,
    ],
    [
      server("application/json"),
      ["python3"],
      /^python3: host answered not-html \(content-type application\/json\)$/,
    ],
  ];
  for (const [module, candidates, message] of cases) {
    const editor = editorOf(module, candidates);
    await assert.rejects(editor.start(), { message });
    assert.equal(editor.address(), "");
  }
});

test("another service's answer is never taken for the editor", () => {
  const cases: [body: string, type: string, isEditor: boolean][] = [
    ["\uFEFF \n<!doctype html>", "", true],
    [" <p>", "text/plain", true],
    ["Editor", "Text/HTML; charset=utf-8", true],
    ["Editor", "text/plain", false],
    ["<p>", "application/JSON", false],
    ["\uFEFF {}", "text/html", false],
    ["[]", "text/html", false],
    ["", "", false],
  ];
  for (const [body, type, isEditor] of cases) assert.equal(looksLikeEditorHtml(body, type), isEditor, body);
});
