import { codeOf, messageOf } from "../shared/errors.ts";
import { limitedBody } from "./limited_body.ts";

/** Every service that gives us data knows us by this name. */
const USER_AGENT = "Plovrix/1.0";

/** A slow line is no reason to give up; one on which nothing comes is. */
const SILENCE_MS = 30_000;
const LARGEST = 256 * 1024 * 1024;

export class ServiceSilent extends Error {
  constructor(host: string) {
    super(`${host} has stopped answering.`);
  }
}

export interface ServiceAnswer {
  reply: Response;
  body: Buffer;
}

/** Asks once, and past every cache; the answer has arrived whole. Any status is one. */
export async function askService(
  address: string,
  { headers, ...request }: RequestInit = {},
  silenceMs = SILENCE_MS,
): Promise<ServiceAnswer> {
  const { host } = new URL(address);
  const silence = new AbortController();
  const timer = setTimeout(() => silence.abort(new ServiceSilent(host)), silenceMs);
  try {
    const reply = await fetch(address, {
      ...request,
      headers: { "User-Agent": USER_AGENT, "Cache-Control": "no-cache", ...headers },
      signal: silence.signal,
    });
    const body = await limitedBody(reply, LARGEST, "The answer is too large.", () => timer.refresh());
    return { reply, body };
  } catch (error) {
    throw withReason(error, host);
  } finally {
    clearTimeout(timer);
  }
}

/** Node's client says only that it failed; the cause tells why. */
function withReason(error: unknown, host: string): unknown {
  const cause = error instanceof Error && error.cause;
  return cause ? new Error(`${host} can't be reached (${codeOf(cause) || messageOf(cause)}).`) : error;
}
