import assert from "node:assert/strict";
import { cp, mkdir, mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import { after, before, test } from "node:test";
import { setTimeout as delay } from "node:timers/promises";
import { type Browser, startBrowser } from "../app/desktop/browser.ts";
import { servePrivateOrigins } from "../app/desktop/private_origins.ts";
import { findBrowser } from "../app/desktop/system/find_browser.ts";
import { serveCards } from "../app/features/item_cards/host/index.ts";
import {
  CARD_ADDRESS,
  CARD_ORIGIN,
  CARD_WIDTH,
  type CardFrameMessage,
  type CardRenderResult,
  ITEM_PLACE,
} from "../app/features/item_cards/shared/card_document.ts";

const folder = await mkdtemp(join(tmpdir(), "zorv-cards-"));
let browser: Browser;
let cards = serveCards({ root: "app/resources/native_card_ui", built: "dist/card" });
before(async () => {
  browser = startBrowser(findBrowser(), {
    dataFolder: folder,
    windowClass: "cards",
    firstPage: "data:text/html,",
    bounds: { width: CARD_WIDTH, height: 1200 },
    headless: true,
    devtoolsPort: undefined,
  });
  const { session } = await browser.firstPage;
  await servePrivateOrigins(session, { [CARD_ORIGIN]: (url) => cards(url) }, Promise.resolve());
  await load();
});
after(async () => {
  await browser.close();
  await rm(folder, { recursive: true, maxRetries: 10 });
});

async function load(): Promise<void> {
  const { session } = await browser.firstPage;
  await session.send("Page.navigate", { url: CARD_ADDRESS });
  await run(
    'document.readyState === "complete" || new Promise((loaded) => { onload = () => loaded(true); })',
  );
}

async function run<Result>(expression: string): Promise<Result> {
  const { session } = await browser.firstPage;
  const { result, exceptionDetails } = await session.send("Runtime.evaluate", {
    expression,
    awaitPromise: true,
    returnByValue: true,
  });
  if (exceptionDetails) throw new Error(exceptionDetails.exception?.description);
  return result.value as Result;
}

const PLAIN = { name: "Thornwick", damagetype1: "", damagetype2: "", redtext: "" };

/** Draws our own template; without one, that of the game. */
async function draw(model: object, template?: string, layout = "auto") {
  const templates = template
    ? JSON.stringify({ item_card: `<div class="item_card">${template}</div>`, part: "<i></i>" })
    : "templates";
  const call = [JSON.stringify({ ...PLAIN, ...model }), templates, JSON.stringify({ layout })].join();
  return {
    ...(await run<CardRenderResult>(`renderNativeCard(${call})`)),
    text: await run<string>('document.querySelector(".item_card").innerText.replace(/\\s+/g, " ")'),
  };
}

const find = (selector: string) =>
  run<number>(`document.querySelectorAll(${JSON.stringify(`#card-host ${selector}`)}).length`);

test("no word of the game becomes an element", async () => {
  const attack = "<img src=x onerror=alert(1)>";
  const effects = {
    secondaryactive: true,
    secondary_stat_entries: [{ value: `[fire]hot[/fire] ${attack}` }],
  };
  const element = { showelement1: true, damagetype1: "fire", elementtext: attack };
  const card = await draw({ name: `Thornwick ${attack}`, ...element, ...effects });
  assert.deepEqual([card.errors, card.name, card.width], [[], `Thornwick ${attack}`, CARD_WIDTH]);
  assert.equal(card.text.split(attack).length, 4);
  assert.deepEqual([await find("img"), await find(".oak-markup.fire")], [0, 1]);
});

test("a template takes the model's values, lists and conditions", async () => {
  const card = await draw(
    {
      list: [{ value: 0 }, { value: false }, { value: "{{x}}" }],
      rarity: "a b",
      artworkwarnings: ["No icon"],
    },
    `<p data-bind-for="index, entry: {{$data.list}}"><b data-bind-value="{{entry.value}}"></b>
       <u data-bind-if="({{index}}+1)!=={{$data.list}}.length">|</u></p>
     <p data-bind-for="entry:{{$data.missing}}">never</p>
     <p data-bind-if="{{$data.missing}}.length">never</p>
     <s class="b c" data-bind-class="{{$data.rarity}}" data-bind-class-toggle="c:{{$data.missing}};d:1"></s>
     <gbx-component gbx-component-id="part"></gbx-component>
     <gbx-component gbx-component-id="other">as it was</gbx-component>
     <gbx-glyph action="Use"></gbx-glyph>`,
  );
  assert.equal(card.text, "0 | false | {{x}} as it was [input: Use]");
  assert.deepEqual([await find('s[class="b a d"]'), await find("gbx-component i")], [1, 1]);
  assert.deepEqual(card.errors, [
    "{{$data.missing}}.length: There is no value to take the length of.",
    "Unsupported visible component: other",
  ]);
  assert.deepEqual(card.warnings, ["No icon", "Input glyph unavailable: Use"]);
  await assert.rejects(draw({ list: "text" }, '<p data-bind-for="entry:{{$data.list}}"></p>'), /no list/);
});

test("a picture that is missing leaves a warning; files and data are no pictures", async () => {
  const picture = (address: string) =>
    draw({ entry: address }, '<i data-bind-style-background-image-url="{{$data.entry}}"></i>');
  const { warnings } = await picture('raid1://uiresources/no"pe.png');
  assert.deepEqual(warnings, [`Image failed: ${CARD_ORIGIN}/assets/DLC/Raid1/uiresources/no%22pe.png`]);
  for (const address of ["data:image/png,x", "file:///a.png"]) {
    assert.deepEqual((await picture(address)).warnings, []);
    assert.equal(await find("i[style]"), 0);
  }
});

test("lists find the item in its place, wherever the template has it", async () => {
  const drawItem = (model: object, template: string) =>
    run(`renderNativeCard(${JSON.stringify({ ...PLAIN, ...model })}, ${template}, { isItemAlone: true })`);
  const moved = 'document.getElementById("card-host").style.transform';
  for (const itemtype of ["weapon", "shield", "classmod"]) {
    await drawItem({ itemtype, primary_stat_entries: [] }, "templates");
    assert.equal(await run(moved), "", itemtype);
  }
  const style = "position: absolute; left: 10px; top: 300px; width: 200px; height: 50px";
  const item = `<div class="item_card"><div class="item_card_thumbnail" style="${style}"></div></div>`;
  await drawItem({}, JSON.stringify({ item_card: item }));
  const { x, width } = await run<DOMRect>(
    'document.querySelector(".item_card_thumbnail").getBoundingClientRect().toJSON()',
  );
  assert.deepEqual([Math.round(x), Math.round(width)], [ITEM_PLACE.x, ITEM_PLACE.width]);
  await draw({});
  assert.equal(await run(moved), "");
});

test("what does not fit becomes a list, unless the card has to stay compact", async () => {
  const model = { secondary_stat_entries: [{ loc_text: "Brambles", value: "[fire]thorns[/fire]" }] };
  const template = `<div class="item_card_secondary_stats_augments" style="max-height: 10px">
      <div data-bind-for="entry:{{$data.secondary_stat_entries}}" data-bind-markup="{{entry.value}}"></div></div>`;
  const { layout, expandedSections, text } = await draw(model, template);
  assert.deepEqual([layout, expandedSections], ["expanded", ["Item effects"]]);
  assert.equal(text.trim(), "Expanded layout · game data Item effects Brambles thorns");
  assert.equal((await draw(model, template, "compact")).layout, "compact");
});

test("two elements take turns", async () => {
  const both = { showelement1: true, showelement2: true, damagetype1: "fire", damagetype2: "cryo" };
  await draw({ ...both, elementtext: "Burns", secondelementtext: "Chills", elementswapdelay: 0.1 });
  for (const [text, element] of [
    ["Chills", "cryo"],
    ["Burns", "fire"],
  ]) {
    const shown = `document.querySelector(".item_card_element_text.${element}")?.textContent`;
    await run(`new Promise((done) => setInterval(() => ${shown} === "${text}" && done(), 5))`);
  }
  // They end with their card: the next one is drawn in the same document.
  await draw({ showelement1: true, damagetype1: "shock", elementtext: "Jolts" });
  await delay(300);
  assert.equal(await find(".item_card_element_text.shock"), 1);
});

test("of the models that arrive while a card is drawn, the newest is next, also after a failure", async () => {
  const models = [{ name: "Broken" }, { ...PLAIN, name: "Old" }, { ...PLAIN, name: "New" }, undefined];
  const messages = models.map((model) => ({ type: "zorv-card-model", model }));
  const heard = await run<CardFrameMessage[]>(`new Promise((done) => {
    const heard = [];
    addEventListener("message", ({ data }) => {
      if (/rendered|error/.test(data.type)) heard.push(data);
      if (data.name === "New") done(heard);
    });
    // All at once, before the first of them can be done.
    for (const data of ${JSON.stringify(messages)}) {
      dispatchEvent(new MessageEvent("message", { source: parent, data }));
    }
  })`);
  assert.deepEqual(
    heard.map((message) => ("name" in message ? message.name : message.type)),
    ["zorv-card-error", "New"],
  );
});

/** As the game's own do their work, but with marks of their own. */
const SCRIPTS = {
  "_shared/js/markup_manager.js": `class MarkupManager {
    ResolveMarkupText(text) { return "<u>" + text + "</u>" + LanguageSettings.CurrentLangCode; }
  }`,
  "components/rarity_pips/js/rarity_pips.js": `class OakRarityPips extends GbxCustomElement {
    constructor() { super(); }
    Init() { this.title = this.parentElement.getAttribute("oak-rarity"); }
  }
  customElements.define("rarity-pips", OakRarityPips);`,
  "components/element_damage_type/js/element_damage_type.js": `
  customElements.define("elemental-damagetype", class OakElementDamageType extends GbxCustomElement {
    Init() { this.element = "fire"; }
    SetElement(element) { this.title = this.element + " to " + element; }
  });`,
  "components/firmware/js/firmware.js": `
  customElements.define("firmware-segments", class FirmwareComponent extends GbxCustomElement {
    Activate() { this.pips = this.querySelectorAll(".firmware_bonus_piece"); }
    SetDataModel({ firmwarecount }) { this.title = firmwarecount + " of " + this.pips.length; }
  });`,
  "item_card/js/item_card.js": `class Widget_ItemCard extends Widget_OakHUDWidgetBase {
    Init() { this.style.backgroundImage = "url(coui://uiresources/card.png)"; }
    UpdateDamageType() {
      const { name } = this.DataModel;
      setInterval(() => { document.querySelector(".item_card_name").textContent = name; }, 50);
      this.querySelector(".item_card_element1 elemental-damagetype").SetElement(this.DataModel.damagetype1);
      this.querySelector(".item_card_element_text").innerHTML = MarkupMgr.ResolveMarkupText(this.DataModel.elementtext);
    }
  }
  customElements.define("widget-item-card", Widget_ItemCard);`,
};

test("the game's own scripts, styles and templates draw the card, where the folder has them", async () => {
  const root = join(folder, "native_card_ui");
  await cp("app/resources/native_card_ui", root, { recursive: true });
  for (const [file, text] of Object.entries(SCRIPTS)) {
    const path = join(root, "uiresources", file);
    await mkdir(dirname(path), { recursive: true });
    await writeFile(path, text);
  }
  await writeFile(
    join(root, "uiresources/_shared/css/oak_tooltip.css"),
    ":root { font-size: 3px } #item_card_tooltip.tooltip_container { opacity: 0; transform: scale(0.1) }",
  );
  cards = serveCards({ root, built: "dist/card" });
  await load();
  const attack = "<img src=x onerror=alert(1)>";
  const card = await draw({
    ...{
      showrarity: true,
      rarityident: "epic",
      damagetype1: "cryo",
      showelement1: true,
      elementtext: attack,
    },
    ...{ firmwarevisible: true, firmwarecount: 2, firmware: {} },
  });
  assert.deepEqual([card.errors, card.width], [[], CARD_WIDTH]);
  assert.deepEqual(card.warnings, [`Image failed: ${CARD_ORIGIN}/assets/uiresources/card.png`]);
  assert.deepEqual(
    await run('[...document.querySelectorAll("#card-host [title]")].map(({ title }) => title)'),
    ["epic", "fire to cryo", "2 of 3"],
  );
  const text = await run('document.querySelector(".item_card_element_text").textContent');
  assert.equal(text, `${attack}en`);
  assert.equal(await run('getComputedStyle(document.querySelector("#item_card_tooltip")).opacity'), "1");
  // What a card does later ends with it.
  await draw({ name: "Next" });
  await delay(300);
  assert.equal(await run('document.querySelector(".item_card_name").textContent'), "Next");
});
