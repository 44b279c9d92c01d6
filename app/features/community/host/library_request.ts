import { limitedBody } from "../../../host/limited_body.ts";
import { messageOf } from "../../../shared/errors.ts";
import { textOf } from "../../../shared/loose_values.ts";
import { isRecord } from "../../../shared/plain_data.ts";
import { MAX_BYTES } from "../shared/community_folder_contract.ts";

export type HttpClient = typeof fetch;
export type LibraryReply = Record<string, unknown>;

export interface LibraryRequest {
  method?: "GET" | "POST" | "DELETE";
  /** Opens one submission. */
  key?: string;
  body?: object;
}

const TIME_LIMIT_MS = 60_000;
const LARGEST_REPLY = MAX_BYTES + 2 * 1024 * 1024;

/** A redirection could take the key elsewhere, so none is followed. */
export const requestWith = (key: string | undefined, timeLimitMs: number) =>
  ({
    headers: {
      "Content-Type": "application/json",
      ...(key !== undefined && { Authorization: `Bearer ${key}` }),
    },
    redirect: "error",
    signal: AbortSignal.timeout(timeLimitMs),
  }) satisfies RequestInit;

/** Node's client says only that it failed; the cause tells why. */
function withReason(error: unknown): never {
  const cause = error instanceof Error && error.cause;
  throw cause ? new Error(`The online library can't be reached: ${messageOf(cause)}`) : error;
}

function parseReply(text: string): LibraryReply {
  try {
    const reply: unknown = JSON.parse(text);
    if (isRecord(reply)) return reply;
  } catch {
    // The parser's own words would mean nothing to a player.
  }
  throw new Error("The online library did not return valid folder data.");
}

/** Asks the service at this origin. Whatever goes wrong is said in a sentence for the user. */
export const libraryRequests =
  (origin: string, client: HttpClient) =>
  async (route: string, { method = "GET", key, body }: LibraryRequest = {}): Promise<LibraryReply> => {
    const reply = await client(`${origin}${route}`, {
      ...requestWith(key, TIME_LIMIT_MS),
      method,
      ...(body && { body: JSON.stringify(body) }),
    }).catch(withReason);
    const bytes = await limitedBody(
      reply,
      LARGEST_REPLY,
      "The library returned an oversized response.",
    ).catch(withReason);
    const answer = parseReply(bytes.toString());
    if (reply.ok && answer.ok === true) return answer;
    throw new Error(textOf(answer.message) || `Library request failed (${reply.status}).`);
  };
