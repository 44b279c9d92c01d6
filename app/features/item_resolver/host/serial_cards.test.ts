import assert from "node:assert/strict";
import { join, resolve } from "node:path";
import { after, test } from "node:test";
import { createPythonTools } from "../../../host/python/python_tools.ts";
import { loadResolver } from "./resolver.ts";
import { createSerialCards } from "./serial_cards.ts";

const app = resolve(import.meta.dirname, "../../..");
const tools = createPythonTools({ toolFolder: join(app, "python"), packaged: false, resources: app });
after(tools.stop);

const { resolveFromHuman, stats } = loadResolver({ sourceRoot: join(app, "resources") });
const { handlers } = createSerialCards(tools, async (texts) => ({ cards: texts.map(resolveFromHuman), stats }));
const page = { sender: { id: 1 } };
test("x", async () => {
  for (const [t, p] of [[3,"{1} {2} {3}"],[5,"{1} {2} {3}"],[9,"{1} {2} {3}"],[13,"{1} {2} {3} {4} {5}"],[15,"{1} {2} {3}"],[24,"{1} {2} {3}"],[501,"{1} {2} {3}"],[501,"{1} {2} {3} {506:[1 1 1 1 1]}"],[502,"{1} {2}"],[503,"{1} {2}"],[504,"{1} {2} {3}"],[505,"{1} {2} {3}"]] as const) {
    const r = await handlers.serialCardResolve(page, { human: `${t}, 0, 1, 50| 2, 1754|| ${p}|` });
    const c = r.cards[0]?.card;
    console.log(r.message, c?.display_name, "|", c?.rarity, c?.manufacturer, c?.item_type, c?.character_class, c?.element, c?.level, c?.red_text, c?.description_lines);
  }
});
