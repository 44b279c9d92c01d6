import type { HostCore } from "../../../host/core.ts";
import type { HostFeature } from "../../../host/host_feature.ts";
import { gatewayInNetwork } from "./gateway/index.ts";
import type { CodeSubmission } from "./gateway/routes.ts";
import { pairingQrHandlers } from "./pairing_qr.ts";
import { createPhoneServices, type EditorForPhone } from "./phone_services.ts";
import { remoteAccess } from "./relay/index.ts";

/** What paired phones reach, and the ways on which they come. */
export function phone(core: HostCore, editor: EditorForPhone, submission: CodeSubmission): HostFeature[] {
  const services = createPhoneServices(core, editor);
  return [
    { handlers: [pairingQrHandlers] },
    remoteAccess(core, services),
    gatewayInNetwork(core, services, submission),
  ];
}
