import assert from "node:assert/strict";
import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { test } from "node:test";
import { findBrowser } from "../app/desktop/system/find_browser.ts";
import { readCommandLine } from "../app/host/launch/command_line.ts";
import { createNotifier, createOperationRegistry, handlersOf } from "../app/host/operation_registry.ts";
import { APP_ORIGIN, beginIn } from "../app/host/window/begin_window.ts";
import { createMainWindow } from "../app/host/window/main_window.ts";
import { forPageOnly, notification } from "../app/shared/page_api.ts";
import { newHome } from "./application.ts";
import { notOnWindows } from "./not_on_windows.ts";
import { until } from "./until.ts";
import { type Properties, ROOT, startDisplay, talk } from "./x11_display.ts";

const PAGE = `<!doctype html><script>
  const end = zorv.onNews((news) => zorv.hear("first " + news));
  zorv.onNews((news) => zorv.hear("second " + news));
  zorv.onNews(null)();
  zorv.onNews((news) => { if (news === "1") end(); throw new Error("a listener that fails"); });
</script>`;

test("a window is as see-through as it was; each subscription hears every notification until its own end", async (t) => {
  const home = await newHome();
  mkdirSync(home.profile);
  writeFileSync(join(home.profile, "window-state.json"), JSON.stringify({ opacity: 0.5 }));
  const heard: string[] = [];
  let tellDone = () => {};
  const done = new Promise<void>((resolve) => {
    tellDone = resolve;
  });
  const registry = createOperationRegistry();
  registry.registerDesktopHandlers(
    handlersOf(
      { hear: forPageOnly<[news: string], void>() },
      {
        hear(_context, news) {
          heard.push(news);
          if (news === "second null") tellDone();
        },
      },
    ),
  );
  const notifier = createNotifier();
  const notify = notifier.speaker({ onNews: notification<string | null>() });
  const launch = { profile: home.profile, commandLine: readCommandLine([]) };
  const window = createMainWindow({
    ...launch,
    registry,
    subscriptions: notifier.names,
    pageScript: "dist/page_api.js",
    onPageCrash() {},
  });
  t.after(() => window.end());
  notifier.listen(window.notify);

  notify("onNews", "before there is a page");
  const choice = {
    executable: findBrowser(),
    dataFolder: home.profile,
    headless: true,
    devtoolsPort: undefined,
  };
  const begun = await beginIn(choice, launch);
  const shown: Properties = { _NET_WM_PID: [begun.browser.pid] };
  const windows = new Map([
    [ROOT, {}],
    [2, shown],
  ]);
  process.env.DISPLAY = await startDisplay((socket) => talk(socket, windows));
  await window.open(begun, {
    [APP_ORIGIN]: () => ({ headers: { "Content-Type": "text/html" }, body: PAGE }),
  });
  for (const news of ["1", "2", null]) notify("onNews", news);
  await done;
  assert.deepEqual(heard, ["first 1", "second 1", "second 2", "second null"]);
  if (notOnWindows.onlyLinux) return;
  const opacity = await until("the window is see-through", () => shown._NET_WM_WINDOW_OPACITY);
  assert.deepEqual(opacity, [0x80000000]);
});
