import type { HostCore } from "../../../../host/core.ts";
import type { HostFeature } from "../../../../host/host_feature.ts";
import { handlersOf } from "../../../../host/operation_registry.ts";
import { mobileGatewayOperations } from "../../shared/mobile_gateway.ts";
import type { PhoneServices } from "../phone_services.ts";
import { createMobileGateway } from "./gateway.ts";
import { createPairingCode } from "./pairing_code.ts";
import type { CodeSubmission } from "./routes.ts";

const PORTS: readonly number[] = [49775, 27877, 27878];

/** Runs from source may use others, so that several stand side by side: `ZORV_GATEWAY_PORTS=20005,20006`. */
const portsOf = (packaged: boolean, { ZORV_GATEWAY_PORTS }: NodeJS.ProcessEnv): readonly number[] =>
  ZORV_GATEWAY_PORTS && !packaged ? ZORV_GATEWAY_PORTS.split(",").map(Number) : PORTS;

/** The way for phones in the same network. It is closed until the user opens the page for pairing. */
export function gatewayInNetwork(
  { packaged, profile, secureStrings, bridge }: HostCore,
  services: PhoneServices,
  submission: CodeSubmission,
) {
  const code = createPairingCode(profile, secureStrings);
  const ports = portsOf(packaged, process.env);
  const gateway = createMobileGateway({ ports, code, bridgeInfo: bridge.info, services, submission });

  return {
    handlers: [
      handlersOf(mobileGatewayOperations, {
        mobileGatewayGetInfo: gateway.info,
        // What went wrong is in there as well.
        mobileGatewayStart: () => gateway.start().catch(() => ({ ...gateway.info(), ok: false })),
        mobileGatewayStop: gateway.stop,
        async mobileGatewayRotateCode() {
          await code.replace();
          return gateway.info();
        },
      }),
    ],
    shutDown: gateway.end,
  } satisfies HostFeature;
}
