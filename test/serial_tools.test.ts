import assert from "node:assert/strict";
import { writeFile } from "node:fs/promises";
import { join } from "node:path";
import { before, test } from "node:test";
import type { Page } from "puppeteer-core";
import { newHome, startApplication } from "./application.ts";
import { notOnWindows } from "./not_on_windows.ts";
import { noteCopied, openPage, pastWelcome, says } from "./page_steps.ts";
import { processesOf } from "./processes.ts";
import { until } from "./until.ts";

const SAMPLES = [
  ["@Ugr$ZCm/&tH!t{KgK/Shxu>k", "269, 0, 1, 33| 2, 1949|| {1} {7} {243:104}|"],
  [
    "@Ugy3L+2}TYg%$yC%i7M2gZldO)@}cgb!l34$a-qf{00",
    "24, 0, 1, 50| 2, 3379|| {76} {2} {3} {75} {57} {60} {59} {16} {25} {44} {49}|",
  ],
] as const;
const [CODE] = SAMPLES[0];

let page: Page;
/** Lets Python start, which until then keeps the first request waiting. */
let startPython: () => Promise<void>;

before(async () => {
  const home = await newHome();
  const [python, signal] = [join(home.folder, "python"), join(home.folder, "go")];
  // It is ready at once: one that is not gets six seconds, and then another one answers.
  const wait = `while [ ! -e "${signal}" ]; do sleep 0.02; done`;
  const script = `#!/bin/sh\n{ ${wait}; exec cat; } | python3 "$@"\n`;
  await writeFile(python, script, { mode: 0o755 });
  Object.assign(home.env, { ZORV_PYTHON: python });
  startPython = () => writeFile(signal, "");
  ({ page } = await startApplication(home));
  await pastWelcome(page);
  await openPage(page, "Give Items by Serial");
  if (!notOnWindows.scripts) {
    await until("the item tools start where a code is about to be pasted", async () =>
      (await processesOf(home, "worker_loop")).at(0),
    );
  }
  await openPage(page, "Serial Converter");
});

const converter = (text: string) => says(page, "#serialToolsStatus", text);
const validator = (text: string) => says(page, "#validatorStatus", text);

const valuesOf = (fields: string) =>
  page.$$eval(fields, (fields) => fields.map((field) => (field as HTMLTextAreaElement).value));
const outputs = () => valuesOf("#serialToolsSerialized, #serialToolsDeserialized");

/**
 * Over whatever is there, at once, as a player does it: typed, a long list takes a busy browser most of a minute. Gives
 * the outputs that he could copy in that moment.
 */
const paste = (field: string, text: string): Promise<string[]> =>
  page.$eval(
    field,
    (field, text) => {
      (field as HTMLTextAreaElement).value = text;
      field.dispatchEvent(new InputEvent("input", { bubbles: true, inputType: "insertFromPaste" }));
      const outputs = document.querySelectorAll<HTMLTextAreaElement>("[id^=serialTools][readonly]");
      return Array.from(outputs, ({ value }) => value);
    },
    text,
  );

test("an answer for an input that has gone since changes nothing", {
  skip: notOnWindows.scripts,
}, async () => {
  await paste("#serialToolsInput", CODE);
  await page.click("#serialToolsConvertBtn");
  await converter("Converting locally...");
  await paste("#serialToolsInput", " ");
  await startPython();
  // Python answers in turn.
  await page.evaluate(() => zorv.serialToolsConvert(""));
  assert.deepEqual(await outputs(), ["", ""]);
  await converter("Paste a @U serial");
});

test("codes and texts are converted as they are typed, both ways", async () => {
  for (const [code, text] of SAMPLES) {
    assert.deepEqual(await paste("#serialToolsInput", code), ["", "", ""], "none is of the item before");
    await converter("Item code decoded.");
    assert.deepEqual(await outputs(), [code, text]);
    await paste("#serialToolsInput", text);
    await converter("Item encoded.");
    assert.deepEqual(await outputs(), [code, text]);
  }
  await page.focus("#serialToolsInput");
  for (const form of [0, 1] as const) {
    // Nobody sees what a web page has put beside the codes.
    await page.$eval("#serialToolsInput", (input) => (input as HTMLTextAreaElement).select());
    await page.keyboard.sendCharacter(SAMPLES.map((forms) => `\u200b${forms[form]}`).join("\n"));
    await page.keyboard.down("Control");
    for (const key of ["a", "x", "v"] as const) await page.keyboard.press(key);
    await page.keyboard.up("Control");
    await converter("2 items converted.");
    assert.deepEqual(
      await outputs(),
      [0, 1].map((form) => SAMPLES.map((forms) => forms[form]).join("\n")),
    );
    // What is pasted next joins them, on lines of its own.
    await page.keyboard.down("Control");
    await page.keyboard.press("v");
    await page.keyboard.up("Control");
    await converter("4 items converted.");
    const list = [...SAMPLES, ...SAMPLES].map((forms) => forms[form]).join("\n");
    assert.deepEqual(await valuesOf("#serialToolsInput"), [list]);
  }
  await paste("#serialToolsInput", `${CODE} @Ugr`);
  await converter("1 of 2 items converted. Line 1, item 2: This item code ends too early");
  const copied = await noteCopied(page);
  for (const [button, told, text] of [
    ["#copyDeserializedBtn", "Deserialized output copied.", SAMPLES[0][1]],
    ["#copyBreakdownBtn", "Parts breakdown copied.", "Line 1, item 1\nType: 269\nLevel: 33\n"],
    ["#copySerializedBtn", "@U serialized output copied.", CODE],
  ] as const) {
    await page.click(button);
    await converter(told);
    assert.ok((await copied()).startsWith(text), button);
  }
  await page.click("#serialToolsClearBtn");
  await converter("Paste a @U serial");
  assert.deepEqual(await valuesOf("#serialToolsInput, [id^=serialTools][readonly]"), ["", "", "", ""]);
});

test("the card of the last item stays while the player types on", async () => {
  const [[, first], [, second]] = SAMPLES;
  const cards = '[data-field="serialToolsSerialized"]';
  await says(page, cards, "Paste a code to see its item.");
  await paste("#serialToolsInput", first);
  await says(page, cards, "Item cards (1)");
  const next = page.$eval(
    cards,
    (cards, ...texts) => {
      const type = () => {
        const input = document.querySelector<HTMLTextAreaElement>("#serialToolsInput");
        if (input) input.value = texts.shift() ?? "";
        input?.dispatchEvent(new Event("input", { bubbles: true }));
      };
      const shown = () => cards.querySelector<HTMLElement>(".code-card")?.title;
      const before = shown();
      type();
      // He is at the next letter as soon as there is an answer to the last one.
      const output = document.querySelector("#serialToolsSerialized");
      output?.addEventListener("zorv-value-changed", type, { once: true });
      return new Promise((tell) => {
        const look = () => shown() !== before && tell(shown());
        new MutationObserver(look).observe(cards, { childList: true, attributes: true, subtree: true });
      });
    },
    second,
    first,
  );
  assert.notEqual(await next, undefined, "the next one takes its place");
});

test("what is no item leaves no outputs of the one before", async () => {
  await paste("#serialToolsInput", "@Ugr");
  await page.waitForSelector("#serialToolsStatus.bad");
  assert.deepEqual(await outputs(), ["", ""]);
  await page.click("#copyBreakdownBtn");
  await converter("Parts breakdown is empty.");
});

test("a long list is checked at once, and a bad item in it is no success", async () => {
  await openPage(page, "Item Validation");
  const place = () => page.$eval("#validatorBulkBtn", (button) => button.getBoundingClientRect().top);
  const before = await place();
  await paste("#validatorBulkInput", `\n${`${CODE}\n`.repeat(499)}@Ugr`);
  // Below the window, it says that no game draws their cards. What the player goes to click stays where it is.
  await page.waitForSelector("#cardRefusal:not([hidden])");
  assert.equal(await place(), before);
  await page.click("#validatorBulkBtn");
  await validator("500 items: 499 passed, 0 failed, 1 could not be read.");
  assert.ok(await page.$("#validatorStatus.warning"));
  assert.match((await valuesOf("#validatorOutput"))[0] ?? "", /^Line 501, ERROR/m);

  await paste("#validatorBasicInput", CODE);
  await page.click("#validatorBasicBtn");
  await validator("type 269, level 33");
  assert.ok(await page.$("#validatorStatus.ok"));
  await paste("#validatorBasicInput", CODE.slice(0, -6));
  await validator("Ready to validate.");
  await page.click("#validatorClearBtn");
  await validator("Idle");
  assert.deepEqual(await valuesOf('[data-zorv-panel="serial-validator"] textarea'), ["", "", ""]);
});
