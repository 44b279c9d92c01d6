/*
 * Holds `evaluate` to a table of expressions with their values, all read from one scope, and to a
 * list of texts that must throw. The comparison is strict, so null in place of undefined, or "50"
 * in place of 50, would fail.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { evaluate } from "./template_expression.ts";

const LIST = [{ value: "1" }, { value: "2" }];
/**
 * The name looks like an expression itself, which would show if a value were ever parsed again.
 * The list's length, the length of "50" and `index` + 1 are all 2.
 */
const SCOPE = {
  $data: {
    name: "{{$data.price}} || 'x'",
    empty: "",
    nothing: null,
    zero: 0,
    no: false,
    yes: true,
    level: "50",
    list: LIST,
    none: [],
  },
  index: 1,
  entry: { value: "2" },
};

/**
 * Some rows fix precedence and order: `1 + {{index}} + 'px'` adds 1 + 1 first and gives "2px", and
 * `yes || yes && no` would be false if || bound tighter. "constructor" is inherited, not the
 * model's own, so it has no value.
 */
const VALUES: readonly [expression: string, value: unknown][] = [
  ["{{$data.name}}", "{{$data.price}} || 'x'"],
  ["{{ entry.value }}", "2"],
  ["{{$data.headline.value}}", undefined],
  ["{{$data.nothing}}", undefined],
  ["{{$data.constructor}}", undefined],
  ["'tint-'+{{$data.level}}", "tint-50"],
  ["'tint-'+{{$data.missing}}", "tint-"],
  ["1 + {{index}} + 'px'", "2px"],
  ["({{index}}+1)!=={{$data.list}}.length", false],
  ["({{index}}+1)==={{$data.level}}.length", true],
  ["{{$data.yes}}.length > 0", false],
  ["{{$data.empty}}.length > 0", false],
  ["('a'+'bc').length", 3],
  ["!{{$data.no}} || {{$data.missing}}.length", true],
  ["{{$data.zero}} && {{$data.missing}}.length", 0],
  ["{{$data.no}} || {{$data.empty}}", ""],
  ["!!{{$data.none}}", true],
  ["{{$data.yes}} || {{$data.yes}} && {{$data.no}}", true],
  ["{{$data.level}} == 50", true],
  ["{{$data.level}} === 50", false],
  ["{{$data.yes}} == '1'", true],
  ["{{$data.empty}} == 0", true],
  ["{{$data.none}} == ''", false],
  ["{{$data.nothing}} === {{$data.missing}}", true],
  ["{{$data.nothing}} == 0", false],
  ["{{$data.list}} == {{$data.list}}", true],
  ["'10' < '9'", true],
  ["'10' < 9", false],
  ["{{$data.missing}} < 1", false],
  ["1 < 2 == {{$data.yes}}", true],
];

test("a template's expression reads the scope, and never a text of the model", () => {
  for (const [expression, value] of VALUES) assert.equal(evaluate(expression, SCOPE), value, expression);
});

test("what is no expression fails, and so does the length of nothing", () => {
  for (const expression of [
    "",
    "alert(1)",
    "{{index}} {{index}}",
    "1 - 1",
    "'open",
    "{{$data.missing}}.length",
  ]) {
    // The second argument is only the message for when nothing is thrown; the kind of error is not
    // checked.
    assert.throws(() => evaluate(expression, SCOPE), expression);
  }
});
