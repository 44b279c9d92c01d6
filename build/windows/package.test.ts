import assert from "node:assert/strict";
import { existsSync, readFileSync } from "node:fs";
import { mkdir, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { test } from "node:test";
import { type Home, homeIn, launch } from "../../test/application.ts";
import { connectPage } from "../../test/connect_page.ts";
import { answerFileDialogs } from "../../test/file_dialogs.ts";
import { installPackage } from "../../test/install_package.ts";
import { temporaryFolder } from "../../test/temporary_folder.ts";

/** Each sign in it is one that careless programs stumble over. */
const USER = "Zoë & Müller's 100%";

/** What was started for this user, with its arguments. */
const startedFor = ({ folder }: Home): string[] =>
  readFileSync(process.env.MACHINE_LOG ?? "", "utf8")
    .trim()
    .split("\n")
    .map((line) => JSON.parse(line))
    .flatMap(({ event, home, command }) => (event === "started" && home === folder ? command : []));

test("a package serves a user with a difficult name", async () => {
  const home = homeIn(join(temporaryFolder(), USER));
  await mkdir(home.folder);
  const { executable, env } = await installPackage(home.folder);
  const { choose } = await answerFileDialogs(home);
  await writeFile(join(home.folder, "new_chrome.exe"), "The browser was updated while it ran");
  const first = launch(home, { executable, env });
  await first.said("Page ready");
  const page = await connectPage(home.profile);

  assert.equal((await page.evaluate(() => zorv.getUserDataInfo())).path, home.profile);
  assert.equal((await page.evaluate(() => zorv.openUserDataFolder())).ok, true);
  assert.equal(await page.evaluate(() => zorv.openExternal("https://example.org/a b?x=1&y=%22#ü")), true);
  const opened = startedFor(home).filter((command) => /explorer|rundll32/.test(command));
  assert.deepEqual(
    opened.map((command) => command.replace(/^.*?\.exe /, "")),
    [home.profile, "url.dll,FileProtocolHandler https://example.org/a%20b?x=1&y=%22#%C3%BC"],
  );
  const backup = join(home.folder, "my backup.json");
  await choose(backup);
  assert.equal((await page.evaluate(() => zorv.exportUserDataBackup())).ok, true);
  assert.ok(existsSync(backup));
  assert.match(
    (await page.evaluate(() => zorv.validatorBasic("@Ug"))).results?.[0]?.message ?? "",
    /./,
    "Python has answered",
  );

  // The second launch shows the window of the first.
  const session = await page.createCDPSession();
  const { windowId } = await session.send("Browser.getWindowForTarget");
  const state = async () => (await session.send("Browser.getWindowBounds", { windowId })).bounds.windowState;
  await session.send("Browser.setWindowBounds", { windowId, bounds: { windowState: "minimized" } });
  assert.equal(await state(), "minimized");
  assert.deepEqual(await launch(home, { executable, env }).ended, { code: 0, output: "", errors: "" });
  assert.equal(await state(), "normal");

  await page.close();
  assert.equal((await first.ended).code, 0);
});
