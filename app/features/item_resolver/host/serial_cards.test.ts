import assert from "node:assert/strict";
import { cpSync, mkdirSync, writeFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { after, beforeEach, test } from "node:test";
import { temporaryFolder } from "../../../../test/temporary_folder.ts";
import { createPythonTools } from "../../../host/python/python_tools.ts";
import type { CardRecord } from "../shared/card_record.ts";
import type { SerialCardRequest } from "../shared/serial_cards.ts";
import { humanizeSerialsForCards } from "./decode_serials.ts";
import type { ResolvedCards } from "./item_resolver.ts";
import { loadResolver } from "./resolver.ts";
import { createSerialCards } from "./serial_cards.ts";

const app = resolve("app");
const python = createPythonTools({ toolFolder: join(app, "python"), packaged: false, resources: app });
after(python.stop);

const { resolveFromHuman, stats } = loadResolver({ sourceRoot: join(app, "resources") });

/** How many items were decoded, and how many worked out. */
const work = { decoded: 0, resolved: 0 };
let hasPython = true;

const { handlers } = createSerialCards(
  {
    async runExternalPythonJson(code, input, timeoutMs) {
      if (!hasPython) return { ok: false, message: "This needs Python 3." };
      if (code.includes("decode_serials")) work.decoded += JSON.parse(input ?? "").length;
      return python.runExternalPythonJson(code, input, timeoutMs);
    },
  },
  async (texts): Promise<ResolvedCards> => {
    work.resolved += texts.length;
    return { cards: texts.map(resolveFromHuman), stats };
  },
);
beforeEach(() => Object.assign(work, { decoded: 0, resolved: 0 }));

const page = { sender: { id: 1 } };
const look = async (request?: SerialCardRequest) => handlers.serialCardResolve(page, request);

const item = (type: number, parts: string) => `${type}, 0, 1, 50| 2, 1754|| ${parts}|`;
const THORNWICK = item(13, "{1} {2} {3} {4} {5}");
const THORNWICK_CODE = "@Ugfs(8Fme!KbT`nT3U#PNEdl";
const BROKEN_CODE = "@Ugr";

/** What a gun does, or what the card of gear says. */
function numbersOf({ native_equipment: gear, ...gun }: CardRecord): string {
  if (gear) {
    const { headline = [], primary = [] } = gear.groups;
    return [...headline, ...primary]
      .map((row) => `${row.name ?? row.loc_text} ${row.value}`.trim())
      .join("; ");
  }
  const { damage, projectile_count, fire_rate, reload, magazine, accuracy, dps } = gun;
  return `${damage} x ${projectile_count}; ${fire_rate}; ${reload}; ${magazine}; ${accuracy}; DPS ${dps}`;
}

test("the items that ship have their names and numbers", async () => {
  // biome-ignore format: a table
  const cases: [text: string, name: string, kind: string, numbers: string, price: number][] = [
    [item(3, "{1} {2} {3}"), "Larkwhistle", "Common Jakobs Pistol", "1650 x 1; 4; 1.5; 12; 88; DPS 4400", 2000],
    [item(5, "{1} {2} {3}"), "Fencepost", "Uncommon Torgue Shotgun", "450 x 8; 2; 3; 6; 50; DPS 3600", 3000],
    [item(9, "{1} {2} {3}"), "Milestone", "Rare Daedalus Assault Rifle", "920 x 1; 8; 2; 24; 75; DPS 4416", 4000],
    [THORNWICK, "Bolted Weighty Thornwick", "Legendary Vladof SMG", "1200 x 1; 10; 2; 30; 75; DPS 7200", 6000],
    [item(15, "{1} {2} {3}"), "Longtide", "Epic Order Sniper", "4700 x 1; 1; 4; 4; 100; DPS 2350", 5000],
    [item(24, "{1} {2} {3}"), "Weighty Sunspill", "Pearlescent Maliwan Heavy Gun Ordnance", "12250 x 1; 0.5; 4; 3; 50; DPS 3675", 8000],
    [item(501, "{1} {2} {3}"), "Mossy Hedgehold", "Rare Tediore Shield", "Capacity 1,000; Recharge Delay 3.5s", 1000],
    [item(502, "{1} {2}"), "Jam Jar", "Uncommon Torgue Ordnance", "Damage 2,500", 750],
    [item(503, "{1} {2}"), "Second Kettle", "Common Tediore Repkit", "Health 350", 500],
    [item(504, "{1} {2} {3}"), "Kindling", "Epic Jakobs Enhancement", "+15% [secondary]Reload Speed[/secondary]", 1250],
    [item(505, "{1} {2} {3}"), "Ashen Vowkeeper", "Rare Siren Classmod", "Ember Vow +2", 1000],
  ];
  for (const [human, name, kind, numbers, price] of cases) {
    const { message, cards } = await look({ human });
    const card = cards[0]?.card;
    assert.ok(card);
    const { display_name, rarity, manufacturer, character_class, item_type, level, stats_blocked } = card;
    assert.equal(message, "Resolved offline.");
    assert.deepEqual([display_name, level, stats_blocked], [name, 50, []]);
    assert.equal([rarity, manufacturer || character_class, item_type].join(" "), kind);
    assert.deepEqual([numbersOf(card), card.value], [numbers, price]);
  }
  const { cards } = await look({ human: THORNWICK.replace("50", "10") });
  assert.equal(numbersOf(cards[0]?.card as CardRecord), "240 x 1; 10; 2; 30; 75; DPS 1440");
  const [row] = (await look({ human: THORNWICK })).cards;
  assert.deepEqual([row?.card?.element, row?.card?.element_text], ["Fire", "600 DMG/s | 25% Chance"]);
});

test("codes are decoded in one run, and a broken one stands alone", async () => {
  const reply = await look({
    serials: [THORNWICK_CODE, BROKEN_CODE, ` ${THORNWICK_CODE} `],
    clearCache: true,
  });
  assert.equal(reply.message, "Resolved 1/2 serial(s).");
  const [good, bad] = reply.cards;
  assert.deepEqual([good?.serial, good?.human], [THORNWICK_CODE, THORNWICK]);
  assert.deepEqual([bad?.ok, bad?.isUnread, bad?.serial, bad?.card], [false, false, BROKEN_CODE, null]);
  assert.match(bad?.message ?? "", /ends too early/);
  assert.equal(work.decoded, 2);
});

test("the publisher's own tool reads codes, and need say no more than what they hold", async () => {
  const folder = temporaryFolder();
  const tools = join(folder, "resources/external_app/v22_parts_codes_fixed");
  cpSync(join(app, "python"), join(folder, "python"), { recursive: true });
  mkdirSync(tools, { recursive: true });
  const program = `def convert_serial_tool(code):
    return {"deserialized": "${THORNWICK}\\n" if code == "@Uhis" else "", "serialized": code + "\\n"}`;
  writeFileSync(join(tools, "external_serial_tools.py"), program);
  const his = createPythonTools({ toolFolder: join(folder, "python"), packaged: false, resources: folder });
  try {
    const entries = await humanizeSerialsForCards(his, ["@Uhis", "@Uother"]);
    assert.deepEqual(
      [...entries.values()],
      [
        { ok: true, human: THORNWICK, serialized: "@Uhis" },
        { ok: false, message: "Serial decode failed.", isUnread: false },
      ],
    );
  } finally {
    his.stop();
  }
});

test("two codes in the place of one are no item", async () => {
  const { ok, cards } = await look({ serial: `${THORNWICK_CODE}\n${THORNWICK_CODE}` });
  assert.equal(cards[0]?.message, "Use exactly one serial, not multiple lines.");
  assert.deepEqual([ok, cards[0]?.card], [false, null]);
});

test("what is known is not worked out again until a request empties the cache", async () => {
  await look({ serial: THORNWICK_CODE, bustCache: true });
  hasPython = false;
  try {
    assert.equal((await look({ serials: [THORNWICK_CODE] })).message, "Resolved offline.");
    assert.deepEqual(work, { decoded: 1, resolved: 1 });
    const { cards } = await look({ serials: [THORNWICK_CODE, THORNWICK], clearCache: true });
    assert.deepEqual(
      cards.map(({ ok, isUnread, message }) => [ok, isUnread, message]),
      [
        [false, true, "This needs Python 3."],
        [true, undefined, "Resolved offline."],
      ],
    );
  } finally {
    hasPython = true;
  }
});

test("whatever is asked has an answer", async () => {
  const cases: [request: unknown, rows: number, message: string][] = [
    [undefined, 0, "Resolved 0/0 serial(s)."],
    [null, 0, "Resolved 0/0 serial(s)."],
    [{ serial: " " }, 1, "Empty serial."],
    [{ serials: ["", null, " "] }, 3, "Resolved 0/3 serial(s)."],
    [{ serials: [{ toString: 1 }, THORNWICK] }, 1, "Resolved offline."],
    [{ text: "99999, 0, 1, 50| 2, 1|| {1}|" }, 1, "No offline card fields for this serial."],
  ];
  for (const [request, rows, message] of cases) {
    const reply = await look(request as SerialCardRequest);
    assert.deepEqual([reply.cards.length, reply.message], [rows, message]);
  }
});

test("each line tells whether its item can have another level", async () => {
  const lines = [THORNWICK_CODE, "", THORNWICK, BROKEN_CODE, "13, 0"].join("\n");
  const { total, results } = await handlers.serialDecodeCheck(page, { text: lines, level: 99 });
  assert.equal(total, 4);
  assert.deepEqual(
    results?.map(({ ok }) => ok),
    [true, true, false, false],
  );
  assert.equal(results?.[3]?.message, "could not find leading item level in serial");
  assert.equal((await handlers.serialDecodeCheck(page, lines)).total, 4);
  assert.equal((await handlers.serialDecodeCheck(page)).total, 0);
});
