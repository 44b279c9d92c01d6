import assert from "node:assert/strict";
import { readdirSync, readFileSync, writeFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { after, test } from "node:test";
import { startCommunityLibrary } from "../../../../practice/services/community_library.ts";
import { inventedItems } from "../../../../practice/services/invented_items.ts";
import { temporaryFolder } from "../../../../test/temporary_folder.ts";
import type { Keyring } from "../../../desktop/system/keyring.ts";
import { createSecureStrings } from "../../../desktop/system/secure_strings.ts";
import { bookmarksFilePath, readBookmarks, writeBookmarks } from "../../saved_items/host/index.ts";
import type { CommunityFolder } from "../shared/community_folder_contract.ts";
import { createCommunityClient } from "./community_client.ts";
import { importCommunityFolder } from "./import_folder.ts";

const folder = (title: string, fields: Partial<CommunityFolder> = {}): CommunityFolder => ({
  version: 1,
  title,
  creator: "Zoë",
  description: "",
  folders: ["Old"],
  items: inventedItems.slice(2, 4).map(({ name, serial }) => ({ name: `My ${name}`, folder: "Old", serial })),
  ...fields,
});

const library = await startCommunityLibrary({
  folders: ["One", "Two", "Three"].map((title) => folder(title)),
});
const threadScript = resolve("dist/community_library.js");
after(library.stop);

const sites = {
  codeSite: "https://codes.test",
  rollSite: "https://rolls.test",
  communityLibrary: library.address,
};

function keyring(): Keyring {
  const entries = new Map<string, string>();
  return {
    read: async (name) => entries.get(name),
    write: async (name, secret) => void entries.set(name, secret),
  };
}

/** A player with a computer of his own. */
function createPlayer(own: Keyring = keyring()) {
  const profile = temporaryFolder();
  const secureStrings = createSecureStrings(own);
  return {
    profile,
    file: join(profile, "community-folder-ownership.json"),
    ...createCommunityClient({ profile, secureStrings, endpoint: library.address, sites, threadScript }),
  };
}

const idIn = async ({ dispatch }: ReturnType<typeof createPlayer>, q = "") =>
  (await dispatch("list", { q })).folders[0]?.id ?? "";

test("folders are listed page by page, and opened by id or link", async () => {
  const { dispatch } = createPlayer();
  const first = await dispatch("list", { limit: 2 });
  assert.deepEqual([first.folders.map(({ title }) => title), first.next], [["Three", "Two"], 2]);
  const last = await dispatch("list", { limit: 2, offset: first.next });
  assert.deepEqual([last.folders.map(({ title }) => title), last.next], [["One"], null]);
  const [{ id } = { id: "" }] = (await dispatch("list", { q: "tWo" })).folders;

  for (const link of [id, ` ${library.address}/share/${id}?from=a#b`, `${library.address}/Folders/${id}`]) {
    assert.equal((await dispatch("get", { id: link })).folder.title, "Two");
  }
  const refusals: [id: unknown, message: string][] = [
    ["two", "Paste a community folder link or ID."],
    [undefined, "Paste a community folder link or ID."],
    [`https://library.test/share/${id}`, "This is not an ZORV community folder link."],
    [`${library.address}/images/${id}`, "Invalid folder link."],
    [`${library.address}/share/${id}/..%2f`, "Invalid folder link."],
    [`${id.slice(0, 14)}5${id.slice(15)}`, "Paste a community folder link or ID."],
  ];
  for (const [id, message] of refusals) await assert.rejects(dispatch("get", { id }), { message });
  await assert.rejects(dispatch("remove" as "get", {}), { message: "Unknown community folder action." });
});

test("a reply that can't be trusted is refused", async () => {
  const player = createPlayer();
  const id = await idIn(player);
  const cases = {
    falsified: /^Folder integrity check failed\. Nothing was imported\.$/,
    oversized: /^The library returned an oversized response\.$/,
    broken: /^The online library did not return valid folder data\.$/,
    elsewhere: /can't be reached \(unexpected redirect\)\.$/,
    lost: /can't be reached \(/,
  };
  for (const [answer, message] of Object.entries(cases)) {
    library.answerNext(answer as keyof typeof cases, "GET /folders/");
    await assert.rejects(player.dispatch("get", { id }), { message }, answer);
  }
  assert.ok(!library.calls.some(({ path }) => path === "/elsewhere"));
  await assert.rejects(player.dispatch("get", { id: id.replace(/^./, "x") }), /Paste/);
  await assert.rejects(player.dispatch("get", { id: "00000000-0000-4000-8000-000000000000" }), {
    message: "The library has no such folder.",
  });
});

test("keys go over safe ways alone", () => {
  const settings = { profile: "", secureStrings: createSecureStrings(keyring()), threadScript, sites };
  const cases: [endpoint: string, origin?: string][] = [
    ["https://library.test/any?path", "https://library.test"],
    ["http://127.0.0.1:8000/", "http://127.0.0.1:8000"],
    ["http://localhost", "http://localhost"],
    ["http://library.test"],
    ["http://127.0.0.1.library.test"],
    ["ftp://localhost"],
    ["library"],
  ];
  for (const [endpoint, origin] of cases) {
    const make = () => createCommunityClient({ ...settings, endpoint }).endpoint;
    if (origin) assert.equal(make(), origin);
    else assert.throws(make, { message: "Community folders require HTTPS." }, endpoint);
  }
});

test("a submission whose reply was lost is sent again as the same one, and its key is nowhere to be read", async () => {
  const player = createPlayer();
  const { dispatch, profile } = player;
  const submitted = folder("Lost and found");
  const posts = () =>
    library.calls.filter(({ method, body }) => method === "POST" && body.includes("Lost and"));
  library.answerNext("lost", "POST /submissions");
  library.answerNext("lost", "POST /submissions");
  await assert.rejects(dispatch("submit", { folder: submitted }));
  const [sending] = (await dispatch("mine")).submissions;
  assert.deepEqual(
    [sending?.status, Object.keys(sending ?? {})],
    ["sending", ["id", "title", "digest", "status"]],
  );
  await assert.rejects(dispatch("retry", { id: sending?.id }));
  assert.equal((await dispatch("submit", { folder: submitted })).status, "pending");

  const [first, ...others] = posts();
  assert.equal(others.length, 2);
  for (const other of others) assert.deepEqual([other.key, other.body], [first?.key, first?.body]);
  const key = first?.key ?? "";
  assert.match(key, /^[\da-f]{64}$/);
  const kept = readdirSync(profile).map((file) => readFileSync(join(profile, file)));
  assert.equal(kept.length, 1);
  for (const hidden of [key, Buffer.from(key).toString("base64").slice(0, 80), Buffer.from(key, "hex")]) {
    assert.ok(!kept[0]?.includes(hidden));
  }

  await assert.rejects(dispatch("retry", { id: sending?.id }), {
    message: "This submission has already been received. Refresh its status.",
  });
  await assert.rejects(createPlayer().dispatch("status", { id: sending?.id }), {
    message: "This PC does not have that submission key.",
  });
});

test("only its owner sees a folder and its pictures before it is public", async () => {
  const player = createPlayer();
  const { dispatch } = player;
  await dispatch("submit", { folder: folder("For review") });
  const [{ id } = { id: "" }] = (await dispatch("mine")).submissions;
  await assert.rejects(dispatch("get", { id }), { message: "The library has no such folder." });

  const pending = await dispatch("status", { id });
  assert.deepEqual([pending.status, pending.folder], ["pending", folder("For review")]);
  assert.equal(pending.presentations[0], null);
  const own = pending.presentations[1];
  assert.deepEqual([own?.title, own?.title_source], ["Thornwick", "QEB exact code match"]);
  const [head, picture = ""] = own?.image_url.split(",") ?? [];
  assert.equal(head, "data:image/jpeg;base64");
  assert.ok(Buffer.from(picture, "base64").equals(readFileSync("practice/services/pictures/13.jpg")));

  library.review(id, "approved", "Lovely.");
  const shown = (await dispatch("status", { id })).presentations[1];
  assert.match(shown?.image_url ?? "", /^https:\/\/community\.zorv\.localhost\/images\/[\da-f]+$/);
  assert.deepEqual((await dispatch("get", { id })).presentations[1], shown);
  assert.equal((await dispatch("mine")).submissions[0]?.review_note, "Lovely.");

  assert.equal((await dispatch("withdraw", { id })).status, "withdrawn");
  assert.equal((await dispatch("mine")).submissions[0]?.status, "withdrawn");
  await assert.rejects(dispatch("get", { id }), { message: "The library has no such folder." });
});

test("a folder of thousands of items comes whole, with as many pictures as one reply may have", async () => {
  const { dispatch } = createPlayer();
  const large = folder("Thousands", { items: Array(8000).fill(folder("").items[1]) });
  assert.ok(JSON.stringify(large).length > 512 * 1024, "This is read in a thread.");
  await dispatch("submit", { folder: large });
  const [{ id } = { id: "" }] = (await dispatch("mine")).submissions;
  const received = await dispatch("status", { id });
  assert.deepEqual(received.folder.items, large.items);
  const pictures = received.presentations.map((shown) => shown?.image_url.length ?? 0);
  const bytes = pictures.reduce((sum, length) => sum + length, 0);
  assert.ok(bytes > 8 * 1024 * 1024 && bytes < 9 * 1024 * 1024, String(bytes));
  assert.ok(received.presentations.every((shown) => shown?.title === "Thornwick"));
});

test("submissions wait for one another, and one that fails stops no other", async () => {
  const { dispatch } = createPlayer();
  library.answerNext("lost", "POST /submissions");
  const asked = ["A", "B", "C"].map((title) => dispatch("submit", { folder: folder(title) }));
  const outcomes = (await Promise.allSettled(asked)).map(({ status }) => status);
  assert.deepEqual(outcomes, ["rejected", "fulfilled", "fulfilled"]);
  const kept = (await dispatch("mine")).submissions.map(({ title, status }) => [title, status]);
  assert.deepEqual(kept, [
    ["A", "sending"],
    ["B", "pending"],
    ["C", "pending"],
  ]);
});

test("nothing is submitted where its key could not be kept", async () => {
  const locked: Keyring = { read: () => Promise.reject(new Error("locked")), write: async () => {} };
  const damaged = createPlayer();
  writeFileSync(damaged.file, "{ damaged");
  const before = library.calls.length;
  await assert.rejects(createPlayer(locked).dispatch("submit", { folder: folder("Unkept") }), {
    message: "Windows secure storage is unavailable. Nothing was submitted.",
  });
  for (const operation of ["submit", "mine", "info", "status"] as const) {
    await assert.rejects(damaged.dispatch(operation, { folder: folder("Unkept") }), {
      message: "Cannot read your saved submission keys. Restore the file before submitting again.",
    });
  }
  assert.equal(readFileSync(damaged.file, "utf8"), "{ damaged");
  assert.equal(library.calls.length, before);
});

test("a shared folder comes into the saved items as it was previewed, or not at all", async () => {
  const player = createPlayer();
  const path = bookmarksFilePath(player.profile);
  const page = { sender: { id: 1 } };
  const id = await idIn(player, "One");
  const { digest, folder: previewed } = await player.dispatch("get", { id });
  const into = (destination?: string, changed = digest) =>
    importCommunityFolder(player.profile, player, page, {
      id,
      digest: changed,
      ...(destination !== undefined && { destination }),
    });

  const asked = library.calls.length;
  await assert.rejects(into("", "00"), {
    message: "The folder changed. Preview it again before importing.",
  });
  assert.equal(library.calls.length, asked, "what has just come is not fetched again");
  const first = await into();
  assert.equal(library.calls.length, asked + 1, "but only once");
  assert.ok(first.ok);
  assert.deepEqual([first.imported, "destination" in first && first.destination], [2, "One"]);
  const [plain, pictured] = first.data.bookmarks;
  assert.deepEqual([plain?.name, plain?.group, plain?.source_name], ["My Milestone", "One / Old", undefined]);
  assert.deepEqual([pictured?.name, pictured?.source_name], ["Thornwick", "My Thornwick"]);
  assert.match(pictured?.image_url ?? "", /^https:/);
  assert.deepEqual(
    first.data.bookmarks.map(({ serial }) => serial),
    previewed.items.map(({ serial }) => serial),
  );
  const second = await into("  One ");
  assert.deepEqual(second.ok && second.data.folders, ["One", "One / Old", "One (2)", "One (2) / Old"]);
  // What the player has already stays as it is.
  assert.deepEqual(second.ok && second.data.bookmarks.map(({ source_name }) => source_name), [
    ...[undefined, "My Thornwick"],
    ...[undefined, "My Thornwick"],
  ]);

  assert.deepEqual(await into("  "), {
    ok: false,
    message: "Destination folder is empty, too long, or contains control characters.",
  });
  assert.equal((await readBookmarks(path)).data.bookmarks.length, 4);
  writeFileSync(path, "{ damaged");
  assert.deepEqual(await into(), {
    ok: false,
    message: "Your bookmarks need review before a community import. Existing data was not changed.",
  });
  assert.equal(readFileSync(path, "utf8"), "{ damaged");
  await writeBookmarks(path, {});
});
