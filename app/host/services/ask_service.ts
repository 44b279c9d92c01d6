import { trustingAsWindows } from "../../desktop/system/windows_trust.ts";
import { codeOf, messageOf } from "../../shared/errors.ts";

/** Every service knows us by this name. */
const USER_AGENT = "Plovrix/1.0";

interface Request extends Pick<RequestInit, "method" | "headers" | "body" | "redirect"> {
  /** For all of it, from the first byte of the question to the last one of the answer. */
  withinMs: number;
  /** Ends it before its time, with this signal's reason. */
  stop?: AbortSignal | undefined;
}

export interface Question extends Request {
  /** How many bytes the answer may have, once it is unpacked. */
  largest: number;
  /** Says that it has more. */
  tooLarge?: string;
  /** A part of it has arrived. */
  arriving?: (() => void) | undefined;
}

interface ServiceAnswer {
  reply: Response;
  body: Buffer;
}

/** No whole answer came, but the service may have heard the question. */
export class AnswerLost extends Error {}

export class OutOfTime extends AnswerLost {}

/** Asks once; the answer has arrived whole. Any status is one. */
export const askService = (
  address: string,
  { largest, tooLarge, arriving, ...request }: Question,
): Promise<ServiceAnswer> =>
  hearService(address, request, async (reply, parts) => ({
    reply,
    body: await wholeBody(parts, largest, tooLarge, arriving),
  }));

/**
 * Asks once, and past every cache; `hear` takes the answer in while it arrives. All that we ask of the web goes through
 * here, and nothing that a service does or leaves undone takes more time than it was given.
 */
export async function hearService<Result>(
  address: string,
  { withinMs, stop, headers, ...request }: Request,
  hear: (reply: Response, parts: AsyncIterable<Uint8Array>) => Promise<Result>,
): Promise<Result> {
  const { host } = new URL(address);
  // Node.js forgets a signal that nobody else holds, and with it the time limit: the timer holds this one.
  const end = new AbortController();
  const limit = setTimeout(() => end.abort(new OutOfTime(`${host} has not answered in time.`)), withinMs);
  const stopped = () => end.abort(stop?.reason);
  if (stop?.aborted) stopped();
  stop?.addEventListener("abort", stopped);
  try {
    const reply = await trustingAsWindows(() =>
      fetch(address, {
        ...request,
        headers: { "User-Agent": USER_AGENT, "Cache-Control": "no-cache", ...headers },
        signal: end.signal,
      }),
    );
    return await hear(reply, partsOf(reply, end.signal));
  } catch (error) {
    throw withReason(error, host);
  } finally {
    clearTimeout(limit);
    stop?.removeEventListener("abort", stopped);
  }
}

/**
 * Node.js may have forgotten the signal by the time that the answer arrives, as it does where redirections are refused: it
 * is heard here as well. Leaving early ends the download.
 */
async function* partsOf({ body }: Response, signal: AbortSignal): AsyncGenerator<Uint8Array> {
  if (!body) return;
  const reader = body.getReader();
  const leave = () => reader.cancel().catch(() => {});
  signal.addEventListener("abort", leave);
  try {
    for (;;) {
      const { done, value } = await reader.read();
      signal.throwIfAborted();
      if (done) return;
      yield value;
    }
  } finally {
    signal.removeEventListener("abort", leave);
    void leave();
  }
}

async function wholeBody(
  body: AsyncIterable<Uint8Array>,
  largest: number,
  tooLarge = "The answer is too large.",
  arriving = () => {},
): Promise<Buffer> {
  const parts: Uint8Array[] = [];
  let size = 0;
  for await (const part of body) {
    arriving();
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
