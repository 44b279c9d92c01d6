import { limitedBody } from "../../../host/limited_body.ts";

const TIME_LIMIT_MS = 10_000;
const LARGEST = 16 * 1024 * 1024;

/** The file of a picture that a catalog has published. Whatever arrives is data from elsewhere, of any kind. */
export async function fetchPicture(address: string): Promise<Uint8Array> {
  const reply = await fetch(address, { signal: AbortSignal.timeout(TIME_LIMIT_MS) });
  if (!reply.ok || !reply.headers.get("Content-Type")?.startsWith("image/")) {
    await reply.body?.cancel();
    throw new Error("There is no picture at this address.");
  }
  return limitedBody(reply, LARGEST, "This picture is too large.");
}
