import assert from "node:assert/strict";
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { test } from "node:test";
import { temporaryFolder } from "../../../test/temporary_folder.ts";
import { serviceAddresses } from "./service_addresses.ts";

const env = {
  ZORV_FAILURE_REPORTS_URL: "http://127.0.0.1:9",
  ZORV_TEST_COMMUNITY_URL: "http://127.0.0.1:10",
};

test("a run from source can be led to another service", () => {
  const { failureReports, communityLibrary, relay } = serviceAddresses(
    { packaged: false, resources: "" },
    env,
  );
  assert.deepEqual([failureReports, communityLibrary], Object.values(env));
  assert.match(relay, /^https:.*\.invalid$/);
});

test("whoever publishes the application names its services, where nobody can listen", () => {
  const resources = temporaryFolder();
  const given = {
    downloads: "https://downloads.test",
    codeSite: "http://127.0.0.1:9",
    rollSite: "http://rolls.test",
    communityLibrary: "no address",
    relay: "http://localhost:9",
  };
  writeFileSync(join(resources, "services.json"), JSON.stringify(given));
  const addresses = serviceAddresses({ packaged: true, resources }, env);
  for (const service of ["downloads", "codeSite", "relay"] as const) {
    assert.equal(addresses[service], given[service]);
  }
  for (const service of ["rollSite", "communityLibrary", "failureReports"] as const) {
    assert.match(addresses[service], /\.invalid$/);
  }
  writeFileSync(join(resources, "services.json"), "{");
  assert.match(serviceAddresses({ packaged: true, resources }).downloads, /\.invalid$/);
});
