import assert from "node:assert/strict";
import { readFile } from "node:fs/promises";
import { join, resolve } from "node:path";
import { after, test } from "node:test";
import { setTimeout as delay } from "node:timers/promises";
import { saveOfText } from "../../../../practice/character_save.ts";
import { startPracticeGame } from "../../../../practice/game.ts";
import { writePracticeSaves } from "../../../../practice/saves.ts";
import { gameSaveOf, putInCodec } from "../../../../test/game_codec.ts";
import { temporaryFolder } from "../../../../test/temporary_folder.ts";
import { createBridgeClient } from "../../../host/bridge/bridge_client.ts";
import type { HostCore } from "../../../host/core.ts";
import { createPythonTools } from "../../../host/python/python_tools.ts";
import { itemResolver } from "../../item_resolver/host/index.ts";
import { decryptSave, findGameCodec } from "../../save_files/host/index.ts";
import type { EditorApi, EditorRefusal, SaveChanges, SaveFile } from "../shared/editor_api.ts";
import { EDITOR_ORIGIN } from "../shared/editor_host.ts";
import { tarvEditor } from "./index.ts";

const folder = temporaryFolder();
const saves = await writePracticeSaves(folder);
const endpointFile = join(folder, "ZORV", "bridge-endpoint.json");
const game = await startPracticeGame({ ports: [0], party: ["Alice", "Bob"], endpointFile });
const pythonTools = createPythonTools({
  toolFolder: resolve("app/python"),
  packaged: false,
  resources: resolve("."),
});
const core = {
  profile: folder,
  pythonTools,
  requestBridge: createBridgeClient({ ports: [game.port], endpointFile }).request,
  built: (...names: string[]) => resolve("dist", ...names),
  appResources: resolve("app/resources"),
  toolFolder: resolve("app/python"),
  userLanguage: {},
} as HostCore;
const isGameRunning = async () => false;
const { origins, fetchForPhone } = tarvEditor(core, itemResolver(core), isGameRunning);
after(async () => {
  pythonTools.stop();
  await game.stop();
});

/** As the editor's page does it. */
async function ask(path: string, body?: unknown, headers: Record<string, string> = {}) {
  const asked = typeof body === "string" ? body : (JSON.stringify(body) ?? "");
  const method = body === undefined ? "GET" : "POST";
  const url = new URL(path, EDITOR_ORIGIN);
  const reply = await origins[EDITOR_ORIGIN](url, { method, headers, body: Buffer.from(asked) });
  return { status: reply.status, answer: JSON.parse(String(reply.body)) };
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
  const levels = [
    { type: "Character", level: 50 },
    { type: "Specialization", level: 300 },
  ];
  assert.deepEqual(character, { name: "Alice", levels });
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

test("with the publisher's codec, the game's own saves open, and whatever is saved is one for the game", async () => {
  const { account } = saves;
  const appResources = temporaryFolder();
  putInCodec(appResources);
  findGameCodec({ ...core, appResources });
  const text = await readFile(saves.text, "utf8");
  const renamed = text.replace("char_name: Alice", "char_name: 'Zoë'");
  const changes = { name: "Zoë" };
  const save = { name: "1.sav", data: gameSaveOf(text, account).toString("base64"), account };
  assert.equal((await api("open_save", { save })).character.name, "Alice");
  const changed = {
    "the game's own save": save,
    "one that was written out": await fileAt(saves.text, "alice.yaml"),
    "one made without the codec": await fileAt(saves.alice, "1.sav"),
  };
  for (const [which, save] of Object.entries(changed)) {
    const { data } = await api("change_save", { save, changes, name: "1.sav" });
    const isForGame = gameSaveOf(renamed, account).equals(Buffer.from(data, "base64"));
    assert.ok(isForGame, `the game can't load what becomes of ${which}`);
  }
  const { error } = await api("open_save", { save: { ...save, account: "76561190000000002" } });
  assert.equal(error, "Could not decode this save. Check its account ID. Wrong account.");
  findGameCodec(core);
});

test("a save that does not open says what helps", async () => {
  const sealed = await fileAt(saves.bob, "2.sav", "76561190000000002");
  const cases: [save: SaveFile, error: RegExp, needsAccount: boolean][] = [
    [sealed, /Check its account ID/, true],
    [{ ...sealed, account: "" }, /Enter the Steam or Epic account ID/, true],
    [{ ...sealed, data: "aGk=" }, /can't open the game's encrypted saves/, false],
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

test("a page that has come into one of our frames gets nothing done", async () => {
  const order = { target: "all" };
  for (const Origin of ["https://example.org", "null"]) {
    assert.equal((await ask("/zorv/target", order, { Origin })).status, 403);
  }
  assert.equal((await ask("/zorv/status")).answer.target, "local");
  assert.equal((await ask("/zorv/target", order, { Origin: EDITOR_ORIGIN })).status, 200);
  assert.equal((await ask("/zorv/status")).answer.target, "all");
});

test("what nobody asks for is refused, and the next question is answered", async () => {
  const cases: [path: string, body: unknown, status: number][] = [
    ["/api.php", undefined, 404],
    ["/../main.js", undefined, 404],
    ["/zorv/status", {}, 404],
    ["/api.php", "{", 400],
    ["/api.php", { command: "open_save" }, 400],
    ["/api.php", { command: "read_file" }, 200],
    ["/api.php", { command: "change_save", save: {}, changes: { items: [{}] } }, 400],
  ];
  for (const [path, body, status] of cases) {
    const { status: answered, answer } = await ask(path, body);
    assert.deepEqual([answered, answer.success], [status, false], path);
  }
  assert.equal((await ask("/LegitItems/nexus_data_proxy.php?kind=13")).answer.parts.length, 5);
});

test("items reach the players of the running game", async () => {
  const { items } = await api("read_items", { items: "13, 0, 1, 50| 2, 7|| {1} {2}|" });
  const order = { codes: [items[0]?.code], target: "nonhost" };
  // Who plays here need not be the first.
  game.state.players.reverse();
  const { players, guests } = (await ask("/zorv/status")).answer;
  assert.deepEqual([players, guests], [["Bob", "Alice"], ["Bob"]]);
  assert.equal((await ask("/zorv/deliver", order)).answer.message, "Delivering 1 item(s) to Bob.");
  game.answerNext("refused");
  assert.equal((await ask("/zorv/deliver", order)).answer.success, false);
  await game.stop();
  assert.equal((await ask("/zorv/deliver", order)).answer.error, "The game is not running.");
});

test("a phone reaches the editor's routes, as they are written there", async () => {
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
    await assert.rejects(fetchForPhone(request), { message }, JSON.stringify(request));
  }
  const data = await fetchForPhone({ route: "/x/../LegitItems/nexus_data_proxy.php?kind=13" });
  assert.deepEqual([data.status, data.contentType], [200, "application/json"]);
  assert.equal(JSON.parse(data.body).parts.length, 5);
  const failed = await fetchForPhone({ route: "/api.php", method: "post", body: "{" });
  assert.deepEqual([failed.status, JSON.parse(failed.body).success], [400, false]);
});

test("without Python the editor opens all the same, and says what is missing", async () => {
  const runExternalPythonJson = async () => {
    // The editor is there before that.
    await delay(600);
    return { ok: false, message: "No Python is here." } as const;
  };
  const { handlers, origins } = tarvEditor(
    { ...core, pythonTools: { ...pythonTools, runExternalPythonJson } },
    itemResolver(core),
    isGameRunning,
  );
  const { tarvEditorUrl } = Object.assign({}, ...handlers);
  const [{ hosted }, { url, ...told }] = await Promise.all([tarvEditorUrl({}), tarvEditorUrl({}, true)]);
  assert.equal(hosted, true);
  const message = "Hosted Tarv editor failed; falling back to raw file view. No Python is here.";
  assert.deepEqual(told, { ok: false, hosted: false, message });
  const page = await origins[EDITOR_ORIGIN](new URL(url), { method: "GET", headers: {}, body: Buffer.of() });
  assert.match(String(page.body), /^<!doctype html>/i);
});
