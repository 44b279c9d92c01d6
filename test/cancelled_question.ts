import assert from "node:assert/strict";
import type { CDPSession, Page } from "puppeteer-core";
import { type FromPage, TO_HOST } from "../app/desktop/page_protocol.ts";
import type { ActionRequest, BridgeRequest } from "../app/shared/bridge.ts";
import { readPlainData } from "../app/shared/plain_data.ts";

type Call = Extract<FromPage, { call: string }>;

/** What a click alone brings about, as the host hears it; the page reads much by itself meanwhile. */
const DEEDS = /^(install|clear|save(?!Replay))|(RotateCode|Stop|SaveBack)\b| (restore|withdraw)$/;
const READING = /^read_|_(status|list|preview)$/;

/** Empty for what only reads. */
function deedOf({ call, args }: Call): string {
  const [first] = args;
  if (call !== "bridgeRequest") {
    const name = typeof first === "string" ? `${call} ${first}` : call;
    return DEEDS.test(name) ? name : "";
  }
  const { method, payload } = first as BridgeRequest;
  const { action = "", payload: values } = (payload ?? {}) as Partial<ActionRequest>;
  // The game's own menu has commands of its own.
  const deed = action === "quick_menu_action" ? String(values?.action) : action;
  return method === "GET" || READING.test(deed) ? "" : deed;
}

/** What the player has typed, and what the page keeps by itself. */
const ownOf = (page: Page) =>
  page.evaluate(() => ({
    ...localStorage,
    ...Object.fromEntries(Array.from(document.querySelectorAll("textarea"), ({ id, value }) => [id, value])),
  }));

/** Tells of each call of the page to the host from now on, until the session that this gives is detached. */
export async function listenToPage(page: Page, hear: (call: Call) => void): Promise<CDPSession> {
  const devtools = await page.createCDPSession();
  devtools.on("Runtime.bindingCalled", ({ payload }) => {
    const message = readPlainData(payload) as FromPage;
    if ("call" in message) hear(message);
  });
  await devtools.send("Runtime.enable");
  await devtools.send("Runtime.addBinding", { name: TO_HOST });
  return devtools;
}

/** Presses what asks first, reads whom or what it would hit, and says no: then nothing has happened, nor before. */
export async function cancels(page: Page, button: string, question: string): Promise<void> {
  const deeds: string[] = [];
  const devtools = await listenToPage(page, (call) => {
    const deed = deedOf(call);
    if (deed) deeds.push(deed);
  });
  const before = await ownOf(page);
  const click = (button: string) =>
    page.waitForFunction(
      (button) => {
        const control = document.querySelector<HTMLElement>(`${button}:enabled`);
        control?.click();
        return control !== null;
      },
      {},
      button,
    );

  await click(button);
  await page.waitForFunction(
    (question) => document.querySelector("[id$=Dialog][open]")?.textContent?.includes(question),
    {},
    question,
  );
  await click("[id$=Dialog][open] [type=button]");
  // Whatever goes on all the same may look first whether the game is there.
  await page.evaluate(async () => {
    for (let look = 0; look < 3; look++) await zorv.bridgeRequest({ method: "GET", path: "/status" });
  });
  assert.deepEqual(deeds, [], `${button} is cancelled`);
  assert.deepEqual(await ownOf(page), before, `${button} is cancelled`);
  await devtools.detach();
}
