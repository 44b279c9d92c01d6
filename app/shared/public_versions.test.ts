import assert from "node:assert/strict";
import { test } from "node:test";
import { comparePublicVersions, isNewerPublicVersion } from "./public_versions.ts";

test("a version is newer than all that came before it", () => {
  const inOrder = [
    "2.44.1",
    "2.44.1.1",
    "2.44.9.9",
    "2.45.0-alpha.7",
    "2.45.0-Beta.1",
    "2.45.0-beta.9",
    "2.45.0-beta.10",
    "V2.45.0",
    "2.100.0",
  ];
  for (const [at, version] of inOrder.entries()) {
    for (const [otherAt, other] of inOrder.entries()) {
      assert.equal(
        Math.sign(comparePublicVersions(version, other)),
        Math.sign(at - otherAt),
        `${version} ${other}`,
      );
    }
  }
});

test("only what has a version can be newer", () => {
  const cases: [remote: unknown, local: unknown, newer: boolean][] = [
    ["1.0.1", "1.0.0", true],
    [" v1.0.0 ", "1.0.0", false],
    ["1.0.0", "", false],
    ["", "1.0.0", false],
    [undefined, undefined, false],
    ["1.0.0-rc.2", "1.0.0-rc.1", true],
  ];
  for (const [remote, local, newer] of cases) {
    assert.equal(isNewerPublicVersion(remote, local), newer, `${remote} ${local}`);
  }
});
