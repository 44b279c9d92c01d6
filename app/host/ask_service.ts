import { codeOf, messageOf } from "../shared/errors.ts";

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
  const { withinMs, largest, tooLarge = "The answer is too large.", stop, headers, ...request } = question;
  const { host } = new URL(address);
  const end = new AbortController();
  const outOfTime = () => end.abort(new OutOfTime(`${host} has not answered in time.`));
  const limit = setTimeout(outOfTime, withinMs);
  const stopped = () => end.abort(stop?.reason);
  if (stop?.aborted) stopped();
  stop?.addEventListener("abort", stopped, { signal: end.signal });

  async function ask(): Promise<ServiceAnswer> {
    const reply = await fetch(address, {
      ...request,
      headers: { "User-Agent": USER_AGENT, "Cache-Control": "no-cache", ...headers },
      signal: end.signal,
    });
    return { reply, body: await wholeBody(reply) };
  }

  async function wholeBody({ body }: Response): Promise<Buffer> {
    const parts: Uint8Array[] = [];
    let size = 0;
    const reader = body?.getReader();
    // Node.js forgets the signal that it was given, once it has the answer's head and collects its memory.
    end.signal.addEventListener("abort", () => reader?.cancel().catch(() => {}));
    for (;;) {
      const part = await reader?.read();
      if (!part?.value) return Buffer.concat(parts);
      size += part.value.length;
      if (size > largest) throw new AnswerLost(tooLarge);
      parts.push(part.value);
    }
  }

  const ended = new Promise<never>((_, reject) => {
    end.signal.addEventListener("abort", () => reject(end.signal.reason));
  });
  try {
    return await Promise.race([ask(), ended]);
  } catch (error) {
    throw withReason(error, host);
  } finally {
    clearTimeout(limit);
    // Nobody needs what may still come.
    end.abort();
  }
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
