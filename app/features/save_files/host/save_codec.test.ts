import assert from "node:assert/strict";
import { once } from "node:events";
import { type AddressInfo, createServer } from "node:net";
import { resolve } from "node:path";
import { afterEach, test } from "node:test";
import { Worker } from "node:worker_threads";
import { putInCodec } from "../../../../test/game_codec.ts";
import { temporaryFolder } from "../../../../test/temporary_folder.ts";
import { findGameCodec } from "./game_codec.ts";
import { openSave } from "./save_codec.ts";
import { decryptSave, encryptSave } from "./sealed_save.ts";

const STEAM = "76561190000000001";
const EPIC = "0123456789abcdef0123456789ABCDEF";
const TEXT = "state:\n  char_name: Zoë\n";

const open = async (save: Uint8Array, account = STEAM) =>
  new TextDecoder().decode(await openSave(save, account));

test("a save opens for its account alone", async () => {
  assert.equal(await open(encryptSave(TEXT, STEAM)), TEXT);
  assert.equal(await open(encryptSave(TEXT, EPIC), EPIC.toUpperCase()), TEXT);
  assert.notDeepEqual(encryptSave(TEXT, STEAM), encryptSave(TEXT, STEAM));
  await assert.rejects(open(encryptSave(TEXT, EPIC)), {
    message: "Could not decode this save. Check its account ID.",
  });
});

test("a damaged save is told from a wrong account, wherever the damage is", async () => {
  const save = Buffer.from(encryptSave(TEXT, STEAM));
  const unknown = /can't open the game's encrypted saves/;
  const damaged = /The file is damaged/;
  for (let at = 0; at < save.length; at++) {
    const changed = Buffer.from(save);
    changed[at] = ~(changed[at] ?? 0);
    const message = at < 9 ? unknown : damaged;
    await assert.rejects(open(changed), { message }, `byte ${at}`);
    await assert.rejects(open(save.subarray(0, at)), { message }, `${at} bytes`);
  }
});

test("a small save can't become an endless one", () => {
  const most = 48 * 1024 * 1024;
  assert.equal(decryptSave(encryptSave("a".repeat(most), STEAM), STEAM).length, most);
  assert.throws(() => decryptSave(encryptSave("a".repeat(most + 1), STEAM), STEAM), {
    message: "Decoded save exceeds 48 MB.",
  });
});

const built = (...names: string[]) => resolve("dist", ...names);

/** For the saves of the game that are opened from now on. */
function useCodec(program: string): void {
  const appResources = temporaryFolder();
  putInCodec(appResources, program, "cjs");
  findGameCodec({ appResources, built });
}
afterEach(() => findGameCodec({ appResources: "", built }));

test("nothing of what a codec says that fails is taken for a save", async (context) => {
  const say = (reply: object) => `process.stdout.write(${JSON.stringify(JSON.stringify(reply))});`;
  const save = { success: true, yaml_content: TEXT };
  const undecoded = "Could not decode this save. Check its account ID.";
  const failed = "The local save codec failed; the backup is retained.";
  const cases: [program: string, message: string, inReplay: string | RegExp][] = [
    [`${say(save)} process.exitCode = 1;`, undecoded, failed],
    [`${say(save)} process.stdout.write("x".repeat(80 * 1024 * 1024));`, undecoded, failed],
    [`${say(save)} for (;;);`, undecoded, failed],
    ["console.log('Done')", "The local save decoder returned an invalid response.", /not valid JSON/],
    [say({ ...save, success: false, error: "Too new." }), `${undecoded} Too new.`, "Too new."],
    [say({ ...save, success: false }), undecoded, "Save codec rejected this file"],
    [say({ success: true }), undecoded, "Save codec rejected this file"],
  ];
  context.mock.timers.enable({ apis: ["setTimeout"] });
  for (const [program, message, inReplay] of cases) {
    useCodec(program);
    const opened = assert.rejects(open(Buffer.from("GVAS")), { message, inReplay }, program);
    if (program.includes("for (;;)")) context.mock.timers.tick(90_000);
    await opened;
  }
});

test("a codec that hangs ends with the thread that waits for it", async () => {
  const server = createServer().listen(0, "127.0.0.1");
  await once(server, "listening");
  const { port } = server.address() as AddressInfo;
  useCodec(`require("net").connect(${port}, "127.0.0.1", () => { for (;;); });`);
  const save = { bytes: Buffer.from("GVAS"), account: STEAM };
  const thread = new Worker(built("read_save.js"), { workerData: save });
  const [codec] = await once(server, "connection");
  await thread.terminate();
  codec.on("error", () => {});
  await once(codec.resume(), "close");
  server.close();
});
