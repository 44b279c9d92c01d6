import assert from "node:assert/strict";
import { mkdir, readdir, readFile, writeFile } from "node:fs/promises";
import { delimiter, join } from "node:path";
import { after, before, test } from "node:test";
import { startCommunityLibrary } from "../practice/services/community_library.ts";
import { sharedFolders } from "../practice/services/shared_folders.ts";
import { supportPage } from "../publisher.json";
import { type Application, type Home, newHome, startApplication } from "./application.ts";
import { notOnWindows } from "./not_on_windows.ts";
import { says } from "./page_steps.ts";
import { processesOf } from "./processes.ts";
import { assertTranslated } from "./shown_texts.ts";
import { until } from "./until.ts";

const library = await startCommunityLibrary({ folders: sharedFolders().slice(-1) });
after(library.stop);

let home: Home;
let application: Application;
before(async () => {
  home = await newHome();
  process.env.ZORV_COMMUNITY_LIBRARY_URL = library.address;
  process.env.ZORV_KEYRING_FILE = join(home.folder, "keyring.json");
  // The user has no browser that would open links.
  const programs = join(home.folder, "programs");
  await mkdir(programs);
  await writeFile(join(programs, "xdg-open"), "#!/bin/sh\nexit 3", { mode: 0o755 });
  Object.assign(home.env, { PATH: [programs, process.env.PATH].join(delimiter) });
  application = await startApplication(home);
});

test("why a link could not be opened is told in the player's language", {
  skip: notOnWindows.scripts,
}, async () => {
  const { page } = application;
  await page.select("[data-language-selector]", "de");
  await page.click("#bootWelcomeDiscordBtn");
  await says(
    page,
    "#linkTrouble:popover-open",
    `xdg-open endete mit Fehlercode 3. Wähle in den Einstellungen des Systems einen Standardbrowser, oder öffne ${supportPage} selbst.`,
  );
  await page.select("[data-language-selector]", "en");
});

test("the page converts item codes and checks them", async () => {
  const code = "@Ugr$ZCm/&tH!t{KgK/Shxu>k";
  const replies = await application.page.evaluate(async (code) => {
    const decoded = await zorv.serialToolsConvert(code);
    return [
      decoded,
      await zorv.serialToolsConvert(decoded.deserialized ?? ""),
      await zorv.validatorBulk(code),
    ];
  }, code);
  assert.deepEqual(
    replies.map(({ ok }) => ok),
    [true, true, true],
  );
});

test("what the page saves stands in the user's files and in their list", async () => {
  await mkdir(home.profile, { recursive: true });
  await writeFile(join(home.profile, "serial_bookmarks.json"), "{ broken");
  const outcome = await application.page.evaluate(async () => {
    const loaded = await zorv.loadSerialBookmarks();
    const time = "2026-01-02T03:04:05.000Z";
    const item = { id: "a", name: "Zoë", group: "Guns", serial: "@U1", created_at: time, updated_at: time };
    const saved = await zorv.saveSerialBookmarks({ bookmarks: [item], folders: ["Empty"] });
    const { files } = await zorv.getUserDataInfo();
    const there = files.filter(({ exists }) => exists).map(({ fileName }) => fileName);
    return { loaded, saved, there, labels: files.map(({ label }) => label) };
  });
  assert.match(outcome.loaded.warnings.join(), /malformed/);
  assert.match(outcome.saved.ok ? outcome.saved.warnings.join() : "", /kept as serial_bookmarks\.malformed-/);
  assert.ok(outcome.there.includes("serial_bookmarks.json"));
  assert.deepEqual(outcome.labels, [
    "Serial Bookmarks",
    "Saved Inventory",
    "Dev Spawner Favorites",
    "Travel Favorites",
    "Movement Presets",
    "Rarity Presets",
    "Walkthrough Prefs",
    "Tarv Editor Steam ID / Folders",
    "Window Size / Position / Opacity",
  ]);
  const { folders } = JSON.parse(await readFile(join(home.profile, "serial_bookmarks.json"), "utf8"));
  assert.deepEqual(folders, ["Empty", "Guns"]);
});

test("what the user reads of his files, also of empty and broken ones, has translations", async () => {
  const listed = await application.page.evaluate(() => zorv.getUserDataInfo());
  const told = listed.files.map(({ label }) => label);
  for (const contents of ["", "{ broken"]) {
    for (const { path } of listed.files) await writeFile(path, contents);
    const warnings = await application.page.evaluate(async () => {
      const loads = Object.entries(zorv).filter(([name]) =>
        /^load.*(Bookmarks|Favorites|Settings|Prefs)$/.test(name),
      );
      const replies = await Promise.all(
        loads.map(([, load]) => (load as () => Promise<{ warnings: string[] }>)()),
      );
      return replies.map(({ warnings }) => warnings);
    });
    assert.ok(warnings.length >= 7 && warnings.every(({ length }) => length), JSON.stringify(warnings));
    told.push(...warnings.flat());
  }
  assertTranslated(told);
});

test("the page shares and previews folders with their pictures, and no key is left lying about", async () => {
  const shown = await application.page.evaluate(async () => {
    const list = await zorv.communityFolders("list");
    const shared = await zorv.communityFolders("get", { id: (list.ok && list.folders[0]?.id) || "" });
    if (!shared.ok) throw new Error(shared.message);
    await zorv.communityFolders("submit", { folder: shared.folder });
    const mine = await zorv.communityFolders("mine");
    const own = await zorv.communityFolders("status", { id: (mine.ok && mine.submissions[0]?.id) || "" });
    if (!own.ok) throw new Error(own.message);
    const widths: number[] = [];
    for (const { presentations } of [shared, own]) {
      const picture = new Image();
      picture.src = presentations.find((item) => item?.image_url)?.image_url ?? "";
      await picture.decode();
      widths.push(picture.width);
    }
    return { status: own.status, widths };
  });
  assert.deepEqual(shown, { status: "pending", widths: [546, 546] });

  const { key } = library.calls.find(({ method }) => method === "POST") ?? { key: "" };
  assert.match(key, /^[\da-f]{64}$/);
  assert.ok(!application.errors().includes(key));
  for (const entry of await readdir(home.folder, { recursive: true, withFileTypes: true })) {
    if (!entry.isFile()) continue;
    // The browser may have removed one of its own meanwhile.
    const contents = await readFile(join(entry.parentPath, entry.name)).catch(() => "");
    assert.ok(!contents.includes(key), entry.name);
  }
});

test("the built host draws QR codes", async () => {
  const { page } = application;
  const size = await page.evaluate(async () => {
    const reply = await zorv.mobileGatewayMakeQr("https://example.org");
    const image = new Image();
    image.src = reply.ok ? reply.dataUrl : "";
    await image.decode();
    return [image.width, image.height];
  });
  assert.deepEqual(size, [280, 280]);
});

test("when the window closes, the last save is stored and no process stays behind", async () => {
  assert.ok((await processesOf(home, "user-data-dir")).length, "the browser");
  assert.ok((await processesOf(home, "worker_loop")).length, "Python");

  await application.page.evaluate(() => {
    const time = "2026-01-02T03:04:05.000Z";
    for (let save = 1; save <= 10; save++) {
      const items = Array.from({ length: 4000 }, (_, index) => ({
        id: `item${index}`,
        name: `Save ${save}`,
        group: "Guns",
        serial: "@U1",
        created_at: time,
        updated_at: time,
      }));
      void zorv.saveSerialBookmarks({ bookmarks: items, folders: [] });
    }
  });
  assert.equal((await application.close()).code, 0);
  const { bookmarks } = JSON.parse(await readFile(join(home.profile, "serial_bookmarks.json"), "utf8"));
  assert.equal(bookmarks[0].name, "Save 10");

  await until("they have ended", async () => !(await processesOf(home)).length);
});
