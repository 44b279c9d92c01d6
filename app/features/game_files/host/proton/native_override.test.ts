import assert from "node:assert/strict";
import { test } from "node:test";
import { nativeOverride } from "./native_override.ts";

const HEAD = "WINE REGISTRY Version 2\n\n";
const SECTION = String.raw`[Software\\Wine\\AppDefaults\\Borderlands4.exe\\DllOverrides]`;
const LINE = '"dsound"="native,builtin"';
const NEXT = '\n[Software\\\\Wine\\\\Other] 17\n"dsound"="builtin"\n';

test("one line of the registry changes, and stays as it is the next time", () => {
  const cases: [before: string, after: string][] = [
    [`${HEAD}[A]\n"b"="c"\n`, `${HEAD}[A]\n"b"="c"\n\n${SECTION}\n${LINE}\n`],
    [
      `${HEAD}${SECTION} 17\n"DSound" = "builtin"\n"x"="y"\n${NEXT}`,
      `${HEAD}${SECTION} 17\n${LINE}\n"x"="y"\n${NEXT}`,
    ],
    [`${HEAD}${SECTION} 17\n"x"="y"\n${NEXT}`, `${HEAD}${SECTION} 17\n"x"="y"\n\n${LINE}\n${NEXT}`],
  ];
  for (const [before, after] of cases) {
    for (const end of ["\n", "\r\n"]) {
      const expected = after.replaceAll("\n", end);
      assert.equal(nativeOverride(before.replaceAll("\n", end)), expected);
      assert.equal(nativeOverride(expected), expected);
    }
  }
  assert.throws(() => nativeOverride("REGEDIT4\n"), /no registry was changed\.$/);
});
