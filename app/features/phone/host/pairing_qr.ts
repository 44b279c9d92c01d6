import { handlersOf } from "../../../host/operation_registry.ts";
import { messageOf } from "../../../shared/errors.ts";
import { textOf } from "../../../shared/loose_values.ts";
import { pairingQrOperations } from "../shared/pairing_qr.ts";

/**
 * The most that a QR code of this error correction level holds. The encoder takes seconds to refuse a long text, so
 * it gets one character more than this at most, which it refuses as well.
 */
const MAX_CHARACTERS = 5596;

export const pairingQrHandlers = handlersOf(pairingQrOperations, {
  async mobileGatewayMakeQr(_context, text) {
    const payload = textOf(text);
    if (!payload) return { ok: false, message: "Missing pairing payload." };
    try {
      const { default: qrcode } = await import("qrcode");
      const dataUrl = await qrcode.toDataURL(payload.slice(0, MAX_CHARACTERS + 1), {
        errorCorrectionLevel: "M",
        margin: 1,
        width: 280,
        color: { dark: "#0b1220", light: "#ffffff" },
      });
      return { ok: true, dataUrl };
    } catch (error) {
      return { ok: false, message: messageOf(error) };
    }
  },
});
