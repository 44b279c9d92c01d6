import type { HostFeature } from "../../../host/host_feature.ts";
import { pairingQrHandlers } from "./pairing_qr.ts";

export const phone = (): HostFeature => ({ handlers: [pairingQrHandlers] });
