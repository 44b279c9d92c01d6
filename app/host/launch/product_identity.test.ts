import assert from "node:assert/strict";
import { join } from "node:path";
import { test } from "node:test";
import { findInstallation } from "./product_identity.ts";

test("a package is known by the resources beside its executable, also after an installer was cut off", () => {
  for (const name of ["resources", "resources.new"]) {
    const resources = join("/opt/brassfern", name);
    const exists = (path: unknown) => path === resources;
    assert.deepEqual(findInstallation("/opt/brassfern/brassfern", "/home/ann/source", exists), {
      packaged: true,
      resources,
    });
  }
  const exists = () => false;
  assert.deepEqual(findInstallation("/usr/bin/node", "/home/ann/source", exists), {
    packaged: false,
    resources: "/home/ann/source",
  });
});
