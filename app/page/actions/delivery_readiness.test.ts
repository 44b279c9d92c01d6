import assert from "node:assert/strict";
import { test } from "node:test";
import {
  annotateDeliveryFailureMessage,
  compareSemver,
  SDK_INSTALL_RESTART_HINT as HINT,
  modWarnings,
} from "./delivery_readiness.ts";

test("versions compare by their numbers", () => {
  const cases: [string, string, number][] = [
    ["1.10.0", "1.9.9", 1],
    ["1.2", "1.2.0", 0],
    [" 1.2.3-beta.4 ", "1.2.3", 0],
    ["", "0.0.0", 0],
    ["1.2.0", "1.2.0.1", -1],
    ["v1.2.0", "1.2.0", -1],
  ];
  for (const [first, second, order] of cases) {
    assert.equal(compareSemver(first, second), order, `${first} to ${second}`);
    assert.equal(compareSemver(second, first), 0 - order, `${second} to ${first}`);
  }
});

test("a mod that differs from the expected one is warned of", () => {
  const outdated = `In-game SDK mod may be outdated (bridge reports 1.1.0; app expects 1.2.0). ${HINT}`;
  const silent = `Bridge did not report zorv_mod_version (app expects 1.2.0). Delivery will still proceed. ${HINT}`;
  const expected = { sdkmodVersion: " 1.2.0 ", packageVersion: "9.0.0" };
  const cases: [Parameters<typeof modWarnings>, string[]][] = [
    [[expected, "1.2.0", false], []],
    [[expected, " 1.1.0 ", false], [outdated]],
    [[{ sdkmodVersion: " ", packageVersion: "1.2.0" }, "", false], [silent]],
    [[{}, "1.1.0", false], []],
    [[{}, "", true], [`Installed SDK mod does not match this app build. ${HINT}`]],
    [
      [{ ...expected, installedSdkmod: { message: "An older mod is installed." } }, "1.1.0", true],
      [`An older mod is installed. ${HINT}`, outdated],
    ],
  ];
  for (const [given, warnings] of cases) assert.deepEqual(modWarnings(...given), warnings);
});

test("a failure that an old mod causes names the remedy, once", () => {
  const cases = {
    " Serial Resolve failed for @Ug. ": `Serial Resolve failed for @Ug. ${HINT}`,
    "Base85 may be corrupt: update the bundled SDK mod.":
      "Base85 may be corrupt: update the bundled SDK mod.",
    [`Check digit 0 vs letter O. ${HINT}`]: `Check digit 0 vs letter O. ${HINT}`,
    "The backpack is full.": "The backpack is full.",
    "  ": "",
  };
  for (const [message, told] of Object.entries(cases)) {
    assert.equal(annotateDeliveryFailureMessage(message), told);
  }
});
