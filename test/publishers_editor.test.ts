import assert from "node:assert/strict";
import { createHash } from "node:crypto";
import { mkdir, writeFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import { before, test } from "node:test";
import type { Page } from "puppeteer-core";
import { launch, newHome } from "./application.ts";
import { connectPage } from "./connect_page.ts";
import { installPackage } from "./install_package.ts";
import { notOnWindows } from "./not_on_windows.ts";
import { openPage, pastWelcome } from "./page_steps.ts";

/** Sends a save to its host in each way that a page has, and asks the application for what it remembers. */
const PAGE = `<!doctype html><title>His</title><input type="file"><pre></pre>
<script>
  const told = (id) => new Promise((resolve) => addEventListener("message", ({ data }) => data.zorvEditorReply === id && resolve(data)));
  async function sendAll(file) {
    const form = new FormData();
    form.set("save", file);
    const ways = { form, file, bytes: await file.arrayBuffer(), address: new URLSearchParams({ name: "Zoë" }) };
    const heard = {};
    for (const [way, body] of Object.entries(ways)) heard[way] = await (await fetch("/heard", { method: "POST", body })).json();
    const moved = await fetch("/moved");
    heard.moved = [new URL(moved.url).pathname, moved.headers.get("X-Save")];
    heard.event = await new Promise((resolve) => {
      const events = new EventSource("/events");
      events.onmessage = ({ data }) => { events.close(); resolve(data); };
    });
    parent.postMessage({ zorvEditorRequest: "loadPrefs", id: 7 }, "*");
    heard.prefs = (await told(7)).ok;
    return heard;
  }
</script>`;

const HOST = `
import json, hashlib, os, re, threading, time
from http.server import BaseHTTPRequestHandler, ThreadingHTTPServer

class Handler(BaseHTTPRequestHandler):
    def reply(self, status, body, **headers):
        self.send_response(status)
        for name, value in headers.items(): self.send_header(name.replace("_", "-"), value)
        self.end_headers()
        self.wfile.write(body)
    def do_GET(self):
        if self.path == "/moved": return self.reply(302, b"", Location="/there")
        if self.path == "/there": return self.reply(200, b"", X_Save="1.sav")
        if self.path == "/events":
            self.reply(200, b"data: saved\\n\\n", Content_Type="text/event-stream")
            return time.sleep(2)
        with open("tarv_editor/index.html", "rb") as page: self.reply(200, page.read(), Content_Type="text/html; charset=utf-8")
    def do_POST(self):
        body = self.rfile.read(int(self.headers["Content-Length"]))
        boundary = re.search("boundary=(.+)", self.headers.get("Content-Type") or "")
        if boundary: body = body.split(b"\\r\\n\\r\\n", 1)[1].removesuffix(f"\\r\\n--{boundary[1]}--\\r\\n".encode())
        self.reply(200, json.dumps([len(body), hashlib.sha256(body).hexdigest()]).encode())
    def log_message(self, *_): pass

def start_editor_host():
    global server
    server = ThreadingHTTPServer(("127.0.0.1", 0), Handler)
    threading.Thread(target=server.serve_forever, daemon=True).start()
    return f"http://127.0.0.1:{server.server_port}/"

def stop_editor_host(): server.shutdown()
`;

const home = await newHome();
let page: Page;

before(async () => {
  const { executable, env } = await installPackage(home.folder);
  const tools = join(dirname(executable), "resources/app/resources/external_app/v22_parts_codes_fixed");
  await mkdir(join(tools, "tarv_editor"), { recursive: true });
  await writeFile(join(tools, "tarv_editor/index.html"), PAGE);
  await writeFile(join(tools, "tarv_editor_host.py"), HOST);
  await launch(home, { executable, env }).said("Page ready");
  page = await connectPage(home.profile);
  await pastWelcome(page);
});

test("a save that the player chooses in the publisher's editor reaches its host whole", {
  skip: notOnWindows.paths,
}, async () => {
  const save = Buffer.alloc(3_000_000, "\r\n\0\xff--save", "latin1");
  const file = join(home.folder, "1.sav");
  await writeFile(file, save);
  await openPage(page, "Tarv Editor");
  const editor = await (await page.waitForSelector("#editorFrame:not([hidden])"))?.contentFrame();
  const input = await editor?.waitForSelector("input");
  await input?.uploadFile(file);
  const heard = await input?.evaluate((input) =>
    (window as unknown as { sendAll(file?: File): unknown }).sendAll(input.files?.[0]),
  );
  const told = (bytes: Buffer) => [bytes.length, createHash("sha256").update(bytes).digest("hex")];
  assert.deepEqual(heard, {
    form: told(save),
    file: told(save),
    bytes: told(save),
    address: told(Buffer.from("name=Zo%C3%AB")),
    moved: ["/there", "1.sav"],
    event: "saved",
    prefs: true,
  });
});
