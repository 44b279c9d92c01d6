import { codeOf, messageOf } from "../../shared/errors.ts";

/** Every service knows us by this name. */
const USER_AGENT = "Plovrix/1.0";

export interface Question extends Pick<RequestInit, "method" | "headers" | "body" | "redirect"> {
  /** For all of it, from the first byte of the question to the last one of the answer. */
  withinMs: number;
  /** How many bytes the answer may have, once it is unpacked. */
  largest: number;
  /** Says that it has more. */
  tooLarge?: string;
  /** Ends it before its time, with this signal's reason. */
  stop?: AbortSignal;
}

export interface ServiceAnswer {
  reply: Response;
  body: Buffer;
}

/** No whole answer came, but the service may have heard the question. */
export class AnswerLost extends Error {}

export class OutOfTime extends AnswerLost {}

/**
 * Asks once, and past every cache; the answer has arrived whole. Any status is one. All that we ask of the web goes
 * through here, and nothing that a service does or leaves undone takes more time or memory than it was given.
 */
export async function askService(address: string, question: Question): Promise<ServiceAnswer> {
  const { withinMs, largest, tooLarge, stop, headers, ...request } = question;
  const { host } = new URL(address);
  // Node.js forgets a signal that nobody else holds, and with it the time limit: the timer holds this one.
  const end = new AbortController();
  const limit = setTimeout(() => end.abort(new OutOfTime(`${host} has not answered in time.`)), withinMs);
  const stopped = () => end.abort(stop?.reason);
  if (stop?.aborted) stopped();
  stop?.addEventListener("abort", stopped);
  try {
    const reply = await fetch(address, {
      ...request,
      headers: { "User-Agent": USER_AGENT, "Cache-Control": "no-cache", ...headers },
      signal: end.signal,
    });
    return { reply, body: await wholeBody(reply, largest, tooLarge) };
  } catch (error) {
    throw withReason(error, host);
  } finally {
    clearTimeout(limit);
    stop?.removeEventListener("abort", stopped);
  }
}

async function wholeBody({ body }: Response, largest: number, tooLarge = "The answer is too large.") {
  const parts: Uint8Array[] = [];
  let size = 0;
  // Leaving early ends the download.
  for await (const part of body ?? []) {
    size += part.length;
    if (size > largest) throw new AnswerLost(tooLarge);
    parts.push(part);
  }
  return Buffer.concat(parts);
}

/** With these, the service never had a connection to us. */
const NEVER_HEARD =
  /^(EAI_AGAIN|ECONNREFUSED|EHOSTUNREACH|ENETUNREACH|ENOTFOUND|UND_ERR_CONNECT_TIMEOUT|UNABLE_TO_.+)$|CERT/;

/** Node's client says only that it failed; the cause tells why. */
function withReason(error: unknown, host: string): unknown {
  const cause = error instanceof Error && error.cause;
  if (!cause) return error;
  const text = `${host} can't be reached (${codeOf(cause) || messageOf(cause)}).`;
  return NEVER_HEARD.test(codeOf(cause)) ? new Error(text) : new AnswerLost(text);
}
