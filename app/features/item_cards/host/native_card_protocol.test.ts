/*
 * Runs the card's origin handler against a temporary folder. The handler is made before the files
 * are there and shared by the tests: the first fills the picture folder, the last adds what the
 * document needs and then takes part of it away. The rewriting of styles is tested apart, through
 * forBrowser alone.
 */
import assert from "node:assert/strict";
import { mkdir, rm, writeFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import { test } from "node:test";
import { temporaryFolder } from "../../../../test/temporary_folder.ts";
import { CARD_ADDRESS, CARD_ORIGIN } from "../shared/card_document.ts";
import { forBrowser, STYLES, serveNativeCards, TEMPLATES } from "./native_card_protocol.ts";

const folder = temporaryFolder();
const root = join(folder, "native_card_ui");
const built = join(folder, "card");
const cards = serveNativeCards({ root, built });

async function put(path: string, text = ""): Promise<void> {
  await mkdir(dirname(path), { recursive: true });
  await writeFile(path, text);
}

const ask = async (address: string) => cards(new URL(address));

test("pictures and fonts come from the folder, and nothing else does", async () => {
  await put(join(root, "uiresources/a b.PNG"), "picture");
  await put(join(root, "DLC/Raid1/uiresources/icon.svg"), "icon");
  await put(join(root, "manifest.json"), "{}");
  await put(join(folder, "secret.png"), "secret");
  await put(join(folder, "Native_Card_UI/secret.png"), "secret");
  // Escaped slashes outlive URL parsing and count once the path is decoded. So the second path
  // climbs three folders to the root and finds the picture, while those that end outside the root,
  // letter case included, give no reply. A file of an unlisted type gets 403.
  const outcomes: [path: string, outcome: string | number][] = [
    ["uiresources/a%20b.PNG?again", "picture"],
    ["DLC/Raid1/uiresources/..%2F..%2F..%2Fuiresources%2Fa%20b.PNG", "picture"],
    ["DLC/Raid1/uiresources/icon.svg", "icon"],
    ["uiresources/missing.png", 404],
    ["uiresources", 404],
    ["..%2Fsecret.png", 404],
    ["..%2FNative_Card_UI%2Fsecret.png", 404],
    ["manifest.json", 403],
  ];
  for (const [path, outcome] of outcomes) {
    const { status, body } = (await ask(`${CARD_ORIGIN}/assets/${path}`)) ?? { status: 404 };
    // A file that is found comes without a status, so its text is compared instead.
    assert.equal(status ?? String(body), outcome, path);
  }
});

test("the game's styles say the same to a browser", () => {
  const { styles, filters } = forBrowser(`
    @media (language: None) { @font-face { src: url("coui://uiresources/a.ttf") } }
    .text-stroke:hover { text-stroke: 1px; text-stroke-color : red; -webkit-text-stroke: 0 }
    .a { filter: coh-color-matrix(1,0,0) } .b { filter: coh-color-matrix(1,0,0) coh-color-matrix(1, 0,0) }
    .c { background: url(raid1://uiresources/b.png) }`);
  // The ids are hashes of the values as written: "1,0,0" and "1, 0,0" differ by a space and make
  // two filters.
  const [, first = "", second = ""] = /id="(\w+)".*id="(\w+)"/.exec(filters) ?? [];
  assert.equal(
    styles,
    `
    @media all { @font-face { src: url("${CARD_ORIGIN}/assets/uiresources/a.ttf") } }
    .text-stroke:hover { -webkit-text-stroke: 1px; -webkit-text-stroke-color : red; -webkit-text-stroke: 0 }
    .a { filter: url(#${first}) } .b { filter: url(#${first}) url(#${second}) }
    .c { background: url(${CARD_ORIGIN}/assets/DLC/Raid1/uiresources/b.png) }`,
  );
  // Used twice, "1,0,0" is defined once; the other spelling ends up with two spaces after its
  // first number.
  assert.equal(filters.match(/values="1 0 0"/g)?.length, 1);
});

test("the document is built when all of it is there, and then stays", async () => {
  for (const file of [...STYLES, ...Object.values(TEMPLATES)]) await put(join(root, file));
  await put(join(root, TEMPLATES.firmware), "<b></script><script>alert(1)</script>");
  await put(join(built, "native_card_compat.css"));
  // A failed build is not kept, so the request after this one builds anew.
  await assert.rejects(ask(CARD_ADDRESS), /native_card\.js/);
  await put(join(built, "native_card.js"), 'tell("</SCRIPT>")');
  const document = await ask(`${CARD_ADDRESS}?again`);
  const text = String(document?.body);
  // These two end the templates' script and the built one; those inside the template and the
  // string have been escaped.
  assert.deepEqual(text.match(/<\/script/gi), ["</script", "</script"]);
  await rm(built, { recursive: true });
  assert.equal((await ask(CARD_ADDRESS))?.body, text);
  assert.equal(await ask(`${CARD_ORIGIN}/other.html`), undefined);
});
