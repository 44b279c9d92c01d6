import { forPageAndPhone, type PageMethods } from "../../../shared/page_api.ts";

type QrReply = { ok: true; dataUrl: string } | { ok: false; message: string };

export const pairingQrOperations = {
  /** Draws a QR code that carries the text. */
  mobileGatewayMakeQr: forPageAndPhone<[text: string], QrReply>(),
};

declare global {
  interface ZorvApi extends PageMethods<typeof pairingQrOperations> {}
}
