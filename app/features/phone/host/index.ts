export { createPairingCode, type PairingGateway } from "./pairing_code.ts";
export { pairingQrHandlers } from "./pairing_qr.ts";
