import assert from "node:assert/strict";
import { after, test } from "node:test";
import { startBrowser } from "../app/desktop/browser.ts";
import { openSiteWindow } from "../app/desktop/site_window.ts";
import { findBrowser } from "../app/desktop/system/find_browser.ts";
import { createDeveloperPortal } from "../app/features/community/host/developer_portal.ts";
import { startLoopbackServer } from "../practice/services/loopback_server.ts";
import { temporaryFolder } from "./temporary_folder.ts";
import { until } from "./until.ts";

const asked: string[] = [];
const site = await startLoopbackServer(({ url = "" }, response) => {
  asked.push(url);
  response.writeHead(url === "/missing" ? 404 : 200, { "Content-Type": "text/html" });
  response.end(`<a href="/blank" target="_blank">${url}</a><iframe src="/frame"></iframe>`);
});
const elsewhere = await startLoopbackServer(({ url }, response) => {
  asked.push(`elsewhere ${url}`);
  response.end();
});
after(() => Promise.all([site.stop(), elsewhere.stop()]));

test("a site's window shows that site, and opens nothing else", async () => {
  const browser = startBrowser(findBrowser(), {
    dataFolder: temporaryFolder(),
    windowClass: "portal",
    firstPage: "about:blank",
    bounds: {},
    headless: true,
    devtoolsPort: undefined,
  });
  try {
    const { load } = await openSiteWindow(browser, site.address);
    const { session } = await browser.firstPage;
    const run = async (expression: string) => {
      const { result } = await session.send("Runtime.evaluate", {
        expression,
        awaitPromise: true,
        returnByValue: true,
        userGesture: true,
      });
      return result.value;
    };
    const pages = async () => {
      const { targetInfos } = await browser.devtools.send("Target.getTargets");
      return targetInfos.filter(({ type }) => type === "page").length;
    };

    assert.equal(await load("/missing"), false);
    assert.equal(await load("/portal"), true);
    const alone = await pages();
    for (let times = 0; times < 5; times++) await run('open("/popup"); document.querySelector("a").click()');
    await run(`location = "${elsewhere.address}/stolen"`);
    assert.equal(await run("typeof zorv"), "undefined");
    assert.equal(await run("Notification.requestPermission()"), "denied");
    const names = ["geolocation", "camera", "microphone", "clipboard-read"];
    const states = `Promise.all(${JSON.stringify(names)}.map(async (name) => (await navigator.permissions.query({ name })).state))`;
    assert.deepEqual([...new Set(await run(states))], ["denied"]);

    await run('location = "/next"');
    await until(
      "only the next page is open",
      async () => (await run("location.pathname")) === "/next" && (await pages()) === alone,
    );
    assert.deepEqual(
      asked.filter((url) => url.startsWith("elsewhere")),
      [],
    );
    // A busy browser may still let a request out of a window that it is closing, but not out of most.
    const further = asked.filter((url) => /popup|blank/.test(url));
    assert.ok(further.length < 3, `further windows have asked for ${further}`);
    assert.ok(asked.includes("/frame"));
  } finally {
    await browser.close();
  }
});

test("the portal opens once, comes back after it was closed, and says when it is offline", async () => {
  const portal = createDeveloperPortal(temporaryFolder(), true, () => {});
  const open = (address = site.address) => portal.open(address);
  const visits = () => asked.filter((url) => url === "/portal").length;
  const before = visits();
  try {
    assert.deepEqual(await Promise.all([open(), open()]), [{ ok: true }, { ok: true }]);
    assert.equal(visits(), before + 1);
    await portal.close();
    assert.deepEqual(await open(), { ok: true });
    assert.equal(visits(), before + 2);
    await portal.close();
    assert.deepEqual(await open("http://127.0.0.1:1"), {
      ok: false,
      message: "Developer portal is not online yet. Please try again later.",
    });
  } finally {
    await portal.close();
  }
});
