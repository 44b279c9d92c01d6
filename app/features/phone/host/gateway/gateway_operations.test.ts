import assert from "node:assert/strict";
import { test } from "node:test";
import type { HostCore } from "../../../../host/core.ts";
import type { PhoneServices } from "../phone_services.ts";
import { gatewayInNetwork } from "./index.ts";
import type { PairingCode } from "./pairing_code.ts";
import type { CodeSubmission } from "./routes.ts";

test("a phone that is thrown out while it waits is not told the code that does so", async () => {
  process.env.ZORV_GATEWAY_PORTS = "0";
  let now = "";
  /** The user asks for a new one while the phone still waits for its own request. */
  const userReplaces = async () => {
    now = "the user's";
  };
  const code = {
    current: () => now,
    notice: () => "",
    hasPhones: () => true,
    load: userReplaces,
    async replace() {
      await userReplaces();
      return "the phone's";
    },
  } as unknown as PairingCode;
  const core = { packaged: false, bridge: { info: () => "" } } as unknown as HostCore;
  const { handlers, shutDown } = gatewayInNetwork(core, {} as PhoneServices, {} as CodeSubmission, code);
  const [operations] = handlers;
  assert.ok(operations);
  const phone = { mobile: true, sender: { id: "mobile:1" } } as const;
  const page = { sender: { id: 1 } };
  const cases = [
    [operations.mobileGatewayStart, phone, "its own"],
    [operations.mobileGatewayStart, page, "the user's"],
    [operations.mobileGatewayRotateCode, phone, "the phone's"],
  ] as const;
  for (const [operation, caller, told] of cases) {
    now = "its own";
    assert.equal((await operation(caller)).pairingCode, told);
  }
  shutDown();
});
