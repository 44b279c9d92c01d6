import assert from "node:assert/strict";
import { test } from "node:test";
import { withJsonMember } from "./json_member.ts";

test("one member changes, and all else stays to the byte", () => {
  const cases: [before: string, after: string][] = [
    ["", '{\n    "enabled": true\n}\n'],
    [" { }\r\n", '{\n    "enabled": true\n}\n'],
    ['{"a":1.0}', '{"a":1.0,"enabled": true}'],
    [
      '{\r\n\t"10": 12345678901234567890,\r\n\t"1": 1.0\r\n}',
      '{\r\n\t"10": 12345678901234567890,\r\n\t"1": 1.0,\r\n\t"enabled": true\r\n}',
    ],
    ['{"enabled" : false , "a": 1e2}', '{"enabled" : true , "a": 1e2}'],
    ['{ "enabled": [1, {"enabled": 2}], "b": "," }', '{ "enabled": true, "b": "," }'],
    ['{"a": {"enabled": 1}, "\\u0065nabled": 0}', '{"a": {"enabled": 1}, "\\u0065nabled": true}'],
    ['{"enabled": 1, "a": "\\"}", "enabled": "no"}', '{"enabled": 1, "a": "\\"}", "enabled": true}'],
  ];
  for (const [before, after] of cases) assert.equal(withJsonMember(before, "enabled", true), after);
});
