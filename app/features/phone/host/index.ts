import type { HostFeature } from "../../../host/host_feature.ts";
import { pairingQrHandlers } from "./pairing_qr.ts";

export { createPairingCode, type PairingGateway } from "./pairing_code.ts";

export const phone = (): HostFeature => ({ handlers: [pairingQrHandlers] });
