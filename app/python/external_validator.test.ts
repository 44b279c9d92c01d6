import assert from "node:assert/strict";
import { test } from "node:test";
import { callPython } from "../../test/call_python.ts";
import { serialDeliveryRows } from "../features/delivery/shared/delivery_rows.ts";

interface Validation {
  ok: boolean;
  total: number;
  results: { status: string; message: string }[];
  status: string;
  summary: string;
  output: string;
  message: string;
}

const validate = (name: string, ...texts: string[]) =>
  callPython<Validation>(texts.map((text) => ["external_validator", name, text]));

const good = "@Ugr$ZCm/&tH!t{KgK/Shxu>k";
const tooHigh = "24, 0, 1, 71| 2, 3379|| {76}|";

test("one item gets one verdict, which says what it rests on", () => {
  const cases: [text: string, status: string, summary: RegExp][] = [
    [good, "LEGIT", /type 269, level 33, parts: 3\.$/],
    ["24, 0, 1, 70| 2, 3379|| {76} {2} {76}|", "LEGIT", /Repeated parts.* \{76\}\.$/],
    [tooHigh, "FAIL", /Level 71 /],
    ["24, 0, 1, 0| 2, 3379|| {76}|", "FAIL", /Level 0 /],
    ["24, 0, 1, 50| 2, 3379|", "FAIL", /no parts/],
    [good.slice(0, -5), "ERROR", /ends too early/],
  ];
  const replies = validate("validate_basic_input", ...cases.map(([text]) => text));
  for (const [index, [text, status, summary]] of cases.entries()) {
    const reply = replies[index] as Validation;
    assert.deepEqual([reply.ok, reply.total, reply.status], [true, 1, status], text);
    assert.deepEqual(reply.results, [{ status, message: reply.summary }]);
    assert.match(reply.summary, summary);
    assert.match(reply.output, /not whether the parts belong together/);
  }
});

test("the report on a list names the lines that need a look", () => {
  const list = `${good}\n\n  ${tooHigh}\r\nhello\n${good}\n`;
  const [bulk] = validate("validate_bulk_input", list) as [Validation];
  assert.equal(bulk.summary, "4 items: 2 passed, 1 failed, 1 could not be read.");
  assert.equal(bulk.status, "ERROR");
  assert.deepEqual(bulk.output.match(/^Line \d+, \w+/gm), ["Line 3, FAIL", "Line 4, ERROR"]);
  const [basic] = validate("validate_basic_input", list) as [Validation];
  assert.equal(basic.output.match(/^Line \d+, \w+/gm)?.length, 4);
});

test("pasted codes count as the items that a delivery makes of them", () => {
  const codes = [
    "",
    " \r\n",
    `${good}  ${good}\t${good}`,
    `\`${good}\` \`@Ub\`\r\n ${good}`,
    `${good} mine`,
    tooHigh,
  ];
  const replies = validate("validate_bulk_input", ...codes);
  assert.deepEqual(
    replies.map(({ total }) => total),
    codes.map((text) => serialDeliveryRows(text).length),
  );
  assert.deepEqual(replies[3]?.output.match(/^Line .+?: /gm), ["Line 1, item 2, ERROR: "]);
});

test("an empty list and one without end are refused", () => {
  for (const reply of validate(
    "validate_bulk_input",
    " \n",
    "x\n".repeat(1e6),
    `${"x".repeat(8000)}\n`.repeat(600),
  )) {
    assert.deepEqual([reply.ok, reply.total], [false, 0]);
    assert.match(reply.message, /nothing to check|too much/);
  }
});
