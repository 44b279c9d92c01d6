import assert from "node:assert/strict";
import { test } from "node:test";
import { serviceAddress } from "./service_addresses.ts";

test("only a run from source can be led to another service", () => {
  const env = { ZORV_FAILURE_REPORTS_URL: "http://127.0.0.1:9" };
  assert.equal(serviceAddress("failureReports", false, env), "http://127.0.0.1:9");
  assert.match(serviceAddress("failureReports", true, env), /\.invalid$/);
  assert.match(serviceAddress("relay", false, env), /^wss:.*\.invalid$/);
});
