import { createRequire } from "node:module";

const require = createRequire(import.meta.url);
const { default: readQr } = require("jsqr");
const { PNG } = createRequire(import.meta.resolve("qrcode"))("pngjs");

/** What a phone's camera finds in a QR code, which the page shows as a data URL. */
export function scanQr(picture: string): string {
  const { data, width, height } = PNG.sync.read(Buffer.from(picture.split(",")[1] ?? "", "base64"));
  return readQr(data, width, height)?.data ?? "";
}
