import assert from "node:assert/strict";
import { writeFile } from "node:fs/promises";
import { join } from "node:path";
import { test } from "node:test";
import { notOnWindows } from "../not_on_windows.ts";
import { pastWelcome } from "../page_steps.ts";
import { newUser } from "../session.ts";
import { until } from "../until.ts";

test("only the page itself can call the host", async () => {
  const { page } = await newUser();
  const outcome = await page.evaluate(async () => {
    await zorv.setWindowOpacity(0.6);
    const frame = document.createElement("iframe");
    frame.src = "/renderer.html";
    await new Promise((loaded) => {
      frame.onload = loaded;
      document.body.append(frame);
    });
    type Framed = Window & { zorvToHost(text: string): void };
    const inside = frame.contentWindow as Framed;
    inside.zorvToHost(JSON.stringify({ call: "setWindowOpacity", id: 1, args: [0.4] }));
    // Answered after the frame's call, which would have taken effect by then.
    await zorv.focusMainWindow();
    return {
      offered: "zorv" in inside,
      own: "zorvToHost" in window,
      settings: await zorv.getWindowSettings(),
    };
  });
  assert.deepEqual(outcome, { offered: false, own: false, settings: { ok: true, opacity: 0.6 } });
});

test("the keys that zoom, or open windows of the browser, are refused in every frame", async () => {
  const { page } = await newUser();
  await page.evaluate(() => {
    for (const sandbox of [undefined, "allow-scripts", ""]) {
      const frame = document.createElement("iframe");
      if (sandbox !== undefined) frame.setAttribute("sandbox", sandbox);
      frame.srcdoc = "<input>";
      document.body.append(frame);
    }
  });
  await until("the page has its frames", () => page.frames().length >= 4);
  const refused = (keys: KeyboardEventInit[]) =>
    keys.map((key) => !document.dispatchEvent(new KeyboardEvent("keydown", { cancelable: true, ...key })));
  const [plus, h, c, zero, del] = [187, 72, 67, 48, 46].map((keyCode) => ({ keyCode, ctrlKey: true }));
  const browsers = [plus, h, { ...del, shiftKey: true }, { keyCode: 112 }];
  const others = [c, del, { ...zero, altKey: true }, { keyCode: 72, metaKey: true }];
  const keys = [...browsers, ...others] as KeyboardEventInit[];
  for (const frame of page.frames()) {
    let outcome: boolean[] = [];
    // Its document may still be on its way, and a sandboxed one has a process that the host reaches a moment later.
    await until("the host has reached the frame", async () => {
      outcome = await frame.evaluate(refused, keys).catch(() => []);
      return outcome[0];
    });
    assert.deepEqual(outcome, [...browsers.map(() => true), ...others.map(() => false)]);
  }
});

test("text can be dragged into a field; a file or an address that has none can't", async () => {
  const { page } = await newUser();
  await pastWelcome(page);
  const devtools = await page.createCDPSession();
  const field = await page.waitForSelector("#appFinderInput");
  const { x, y } = (await field?.clickablePoint()) ?? { x: 0, y: 0 };
  const file = { items: [], files: [join(process.cwd(), "package.json")], dragOperationsMask: 1 };
  const itemOf = (mimeType: string, data: string) => ({ items: [{ mimeType, data }], dragOperationsMask: 1 });
  const address = itemOf("text/uri-list", "https://example.invalid");
  const text = itemOf("text/plain", "travel");
  const refused = await page.evaluateHandle(() => {
    const refused = new Set<string>();
    addEventListener("dragover", ({ dataTransfer, defaultPrevented }) => {
      if (defaultPrevented) refused.add(dataTransfer?.types.join() ?? "");
    });
    return refused;
  });
  for (const data of [file, address, text]) {
    for (const type of ["dragEnter", "dragOver", "drop"] as const) {
      await devtools.send("Input.dispatchDragEvent", { type, x, y, data });
    }
  }
  const typed = () => field?.evaluate((field) => (field as HTMLInputElement).value);
  await until("the text is in the field alone", async () => (await typed()) === "travel");
  // They would open in a window of the browser.
  assert.deepEqual(await refused.evaluate((types) => [...types]), ["Files", "text/uri-list"]);
  await devtools.detach();
});

test("the path of a picked file is known", { skip: notOnWindows.paths }, async () => {
  const { page, home } = await newUser();
  const path = join(home.folder, "Zoë's save.sav");
  await writeFile(path, "save");
  const input = await page.evaluateHandle(() => {
    const input = document.createElement("input");
    input.type = "file";
    document.body.append(input);
    return input;
  });
  await input.uploadFile(path);
  await page.waitForFunction(
    (input, path) => zorv.getPathForFile(input.files?.[0]) === path,
    {},
    input,
    path,
  );
  assert.equal(await page.evaluate(() => zorv.getPathForFile("no file")), "");
});
