import { handlersOf } from "../../../host/operation_registry.ts";
import { messageOf } from "../../../shared/errors.ts";
import { textOf } from "../../../shared/loose_values.ts";
import { pairingQrOperations } from "../shared/pairing_qr.ts";

/** Gives a data URL. */
export async function drawQr(
  text: string,
  look: { errorCorrectionLevel: "L" | "M"; margin: number },
): Promise<string> {
  const { default: qrcode } = await import("qrcode");
  return qrcode.toDataURL(text, { ...look, width: 280, color: { dark: "#0b1220", light: "#ffffff" } });
}

/**
 * The most that a QR code of level M holds. The encoder takes seconds to refuse a long text, so it gets one character
 * more than this at most, which it refuses as well.
 */
const MAX_CHARACTERS = 5596;

export const pairingQrHandlers = handlersOf(pairingQrOperations, {
  async mobileGatewayMakeQr(_context, text) {
    const payload = textOf(text);
    if (!payload) return { ok: false, message: "Missing pairing payload." };
    try {
      const held = payload.slice(0, MAX_CHARACTERS + 1);
      return { ok: true, dataUrl: await drawQr(held, { errorCorrectionLevel: "M", margin: 1 }) };
    } catch (error) {
      return { ok: false, message: messageOf(error) };
    }
  },
});
