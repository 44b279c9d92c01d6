import assert from "node:assert/strict";
import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { readFile } from "node:fs/promises";
import { request } from "node:http";
import { join, resolve } from "node:path";
import type { Readable } from "node:stream";
import { after, before, test } from "node:test";
import { saveOfText } from "../../practice/character_save.ts";
import { startPracticeGame } from "../../practice/game.ts";
import { writePracticeSaves } from "../../practice/saves.ts";
import { temporaryFolder } from "../../test/temporary_folder.ts";
import { decryptSave } from "../features/save_files/host/index.ts";
import type {
  EditorApi,
  EditorRefusal,
  SaveChanges,
  SaveFile,
} from "../features/tarv_editor/shared/editor_api.ts";

const PAGE = "https://editor.zorv.localhost";

const folder = temporaryFolder();
const saves = await writePracticeSaves(folder);
const game = await startPracticeGame({
  ports: [0],
  party: ["Alice", "Bob"],
  endpointFile: join(folder, "ZORV", "bridge-endpoint.json"),
});

/** As the application starts it. */
const program = `
import json, sys
from tarv_editor_host import start_editor_host, stop_editor_host
print(start_editor_host(json.loads(sys.argv[1])), flush=True)
sys.stdin.read()
stop_editor_host()`;

let editor: ChildProcess;
let address: URL;

before(async () => {
  const tools = resolve("app/features/tarv_editor/host/tools/editor_tools.ts");
  editor = spawn("python3", ["-c", program, JSON.stringify([process.execPath, "--import", "tsx", tools])], {
    cwd: "app/python",
    env: {
      ...process.env,
      PYTHONDONTWRITEBYTECODE: "1",
      ZORV_DESKTOP_RESOURCES: resolve("."),
      ZORV_BRIDGE_PORTS: String(game.port),
      LOCALAPPDATA: folder,
    },
    stdio: ["pipe", "pipe", "inherit"],
  });
  const [line] = await once(editor.stdout as Readable, "data");
  address = new URL(String(line).trim());
});
after(async () => {
  editor.stdin?.end();
  await Promise.all([once(editor, "exit"), game.stop()]);
});

/** As any program may ask, under whatever names. */
async function ask(path: string, body?: unknown, headers: Record<string, string> = { Origin: PAGE }) {
  const method = body === undefined ? "GET" : "POST";
  const sent = request({ host: address.hostname, port: address.port, path, method, headers });
  sent.end(typeof body === "string" ? body : JSON.stringify(body));
  const [response] = await once(sent, "response");
  let text = "";
  for await (const part of response) text += part;
  return { status: response.statusCode, answer: JSON.parse(text) };
}

type Answer<Command extends keyof EditorApi> = EditorApi[Command]["answer"] & Omit<EditorRefusal, "success">;

const api = async <Command extends keyof EditorApi>(
  command: Command,
  asked: EditorApi[Command]["ask"],
): Promise<Answer<Command>> => (await ask("/api.php", { command, ...asked })).answer;

async function fileAt(path: string, name: string, account = saves.account): Promise<SaveFile> {
  return { name, data: (await readFile(path)).toString("base64"), account };
}

test("a save shows its character and his items by name, and gets what the player has changed", async () => {
  const save = await fileAt(saves.alice, "1.sav");
  const { character, lists, items } = await api("open_save", { save });
  assert.deepEqual(character, { name: "Alice", levels: [{ type: "Character", level: 50 }] });
  assert.deepEqual(
    lists.map(({ path, slots }) => [path.at(-1), slots.length]),
    [
      ["backpack", 13],
      ["equipped", 1],
      ["items", 3],
    ],
  );
  const smg = items.find(({ name }) => name === "Bolted Weighty Thornwick");
  assert.deepEqual([smg?.rarity, smg?.type, smg?.level], ["Legendary", "Vladof SMG", 50]);

  const { items: raised } = await api("read_items", { items: [smg?.code ?? ""], level: 70 });
  const { path = [], slots = [] } = lists[0] ?? {};
  const slot = slots.find(({ code }) => code === smg?.code)?.slot ?? "";
  const changes: SaveChanges = {
    levels: [{ type: "Character", level: 51 }],
    items: [{ path, slot, was: smg?.code ?? "", code: raised[0]?.code ?? "" }],
  };
  const textOf = (data: string | undefined) =>
    new TextDecoder().decode(decryptSave(Buffer.from(data ?? "", "base64"), saves.account));
  const before = textOf(save.data);
  const { data } = await api("change_save", { save, changes, name: "1.sav" });
  assert.equal(
    textOf(data),
    before.replace("level: 50", "level: 51").replace(smg?.code ?? "", () => raised[0]?.code ?? ""),
  );
  assert.equal(saveOfText(textOf(data)).state.char_name, "Alice");
});

test("a save that was written out becomes one for the game again, under such a name", async () => {
  const save = await fileAt(saves.text, "alice.yaml");
  const changes = { name: "Zoë" };
  const { data: written } = await api("change_save", { save, changes, name: "alice.yaml" });
  const { data: sealed } = await api("change_save", { save, changes, name: "1.sav" });
  const text = Buffer.from(written ?? "", "base64");
  assert.match(String(text), /char_name: 'Zoë'/);
  assert.deepEqual(Buffer.from(decryptSave(Buffer.from(sealed ?? "", "base64"), saves.account)), text);
});

test("a save that does not open says what helps", async () => {
  const sealed = await fileAt(saves.bob, "2.sav", "76561190000000002");
  const cases: [save: SaveFile, error: RegExp, needsAccount: boolean][] = [
    [sealed, /Check its account ID/, true],
    [{ ...sealed, account: "" }, /Enter the Steam or Epic account ID/, true],
    [{ ...sealed, data: "aGk=" }, /format is not supported/, false],
    [{ ...sealed, name: "2.yaml" }, /holds no text/, false],
  ];
  for (const [save, error, needsAccount] of cases) {
    const reply = await api("open_save", { save });
    assert.match(reply.error, error);
    assert.equal(reply.needs_account, needsAccount);
  }
  assert.equal(
    (await api("open_save", { save: await fileAt(saves.text, "alice.yaml", "") })).lists.length,
    3,
  );
});

test("a web site gets nothing done, whatever it calls this machine", async () => {
  const own = address.host;
  const asked: [headers: Record<string, string>, status: number][] = [
    [{ Origin: "https://example.org" }, 403],
    [{ Origin: "null" }, 403],
    [{ Origin: PAGE, Host: `example.org:${address.port}` }, 403],
    [{ Host: "localhost" }, 403],
    [{ Origin: `http://${own}`, Host: own }, 200],
  ];
  for (const [headers, status] of asked) {
    const reply = await ask("/zorv/target", { target: "all" }, headers);
    assert.equal(reply.status, status, JSON.stringify(headers));
    const { answer } = await ask("/zorv/status");
    assert.equal(answer.target, status === 200 ? "all" : "local");
  }
  assert.equal((await ask("/zorv/status", undefined, { Origin: "https://example.org" })).status, 403);

  // What it wants to send is not waited for.
  const headers = { Origin: "https://example.org", "Content-Length": 2 ** 26 };
  const sent = request({
    host: address.hostname,
    port: address.port,
    path: "/api.php",
    method: "POST",
    headers,
  });
  sent.flushHeaders();
  const [response] = await once(sent, "response");
  assert.equal(response.statusCode, 403);
  sent.destroy();
});

test("what nobody asks for is refused, and the next question is answered", async () => {
  const cases: [path: string, body: unknown, status: number][] = [
    ["/api.php", undefined, 404],
    ["/../save_text.py", undefined, 404],
    ["/zorv/status", {}, 404],
    ["/api.php", "{", 400],
    ["/api.php", { command: "open_save" }, 400],
    ["/api.php", { command: "read_file" }, 200],
  ];
  for (const [path, body, status] of cases) {
    const { status: answered, answer } = await ask(path, body);
    assert.deepEqual([answered, answer.success], [status, false], path);
  }
  assert.equal((await ask("/LegitItems/nexus_data_proxy.php?kind=13")).answer.parts.length, 5);
});

test("items reach the players of the running game", async () => {
  const { items } = await api("read_items", { items: "13, 0, 1, 50| 2, 7|| {1} {2}|" });
  const order = { codes: [items[0]?.code], target: "all" };
  assert.deepEqual((await ask("/zorv/status")).answer.players, ["Alice", "Bob"]);
  assert.equal((await ask("/zorv/deliver", order)).answer.message, "Delivering 1 item(s) to Alice, Bob.");
  game.answerNext("refused");
  assert.equal((await ask("/zorv/deliver", order)).answer.success, false);
  await game.stop();
  assert.equal((await ask("/zorv/deliver", order)).answer.error, "The game is not running.");
});
