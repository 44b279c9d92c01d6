import type { IncomingMessage } from "node:http";

/** Whoever is refused half-way gets the answer, and then this long to hear it. */
const LAST_WORDS_MS = 3000;

const TOO_LARGE = "Request body too large";

/** Keeps no more of it than `most` bytes. */
export async function readBody(request: IncomingMessage, most: number): Promise<string> {
  if (Number(request.headers["content-length"]) > most) throw new Error(TOO_LARGE);
  const parts: Buffer[] = [];
  let length = 0;
  await new Promise<void>((resolve, reject) => {
    request.on("data", (part: Buffer) => {
      length += part.length;
      if (length > most) reject(new Error(TOO_LARGE));
      else parts.push(part);
    });
    request.once("end", resolve);
    request.once("error", reject);
    request.once("close", () => reject(new Error("The request has ended half-way")));
  });
  return Buffer.concat(parts).toString();
}

/**
 * For a request whose body nobody reads to its end. To hang up at once would take the answer away from a sender that is
 * still sending.
 */
export function hangUpSoon(request: IncomingMessage): void {
  if (request.complete) return;
  request.removeAllListeners("data");
  request.resume();
  const end = setTimeout(() => request.socket.destroy(), LAST_WORDS_MS).unref();
  request.once("end", () => clearTimeout(end));
}
