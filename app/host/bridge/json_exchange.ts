import { Agent, request as openRequest } from "node:http";
import { isRecord } from "../../shared/plain_data.ts";

export interface JsonExchange {
  url: string;
  method?: string;
  headers?: Readonly<Record<string, string>>;
  body?: string | undefined;
  /** For the whole exchange, the reply's body included. */
  timeoutMs: number;
}

interface HttpReply {
  status: number;
  text: string;
}

/** Far above any honest reply: a broken peer must not fill the memory. */
const LONGEST_REPLY = 64 * 1024 * 1024;

// Every exchange opens a connection of its own. A pooled one may have gone stale, and then nobody could say
// whether the command that was sent over it has run.
const agent = new Agent({ keepAlive: false });

class Timeout extends Error {}

/** The peer has neither refused nor answered. */
export const isTimeout = (error: unknown): boolean => error instanceof Timeout;

/** One HTTP exchange on Node's own client, which starts faster and takes less memory than `fetch`. */
export function exchangeJson({ url, method = "GET", headers, body, timeoutMs }: JsonExchange) {
  return new Promise<HttpReply>((resolve, reject) => {
    const request = openRequest(url, {
      agent,
      method,
      headers: {
        "Content-Type": "application/json",
        ...headers,
        // Node leaves the length out where a method usually has no body, and the peer would not see one.
        ...(body !== undefined && { "Content-Length": Buffer.byteLength(body) }),
      },
    });

    const fail = (error: Error) => {
      clearTimeout(timer);
      reject(error);
      request.destroy();
    };
    const timer = setTimeout(() => fail(new Timeout(`no complete reply within ${timeoutMs} ms`)), timeoutMs);

    request.on("error", fail);
    request.on("response", (response) => {
      const status = response.statusCode ?? 0;
      let text = "";
      response.setEncoding("utf8");
      response.on("error", fail);
      response.on("data", (part: string) => {
        text += part;
        if (text.length > LONGEST_REPLY) fail(new Error("the reply is too long"));
      });
      response.on("end", () => {
        clearTimeout(timer);
        resolve({ status, text });
      });
      if (status >= 300 && status < 400) fail(new Error(`the reply leads elsewhere (HTTP ${status})`));
    });
    request.end(body);
  });
}

export const isSuccess = (status: number): boolean => status >= 200 && status < 300;

/** The game speaks in records; its callers read members at once, so `null` is as unusable as broken JSON. */
export function parseRecord(text: string): Record<string, unknown> {
  let value: unknown;
  try {
    value = JSON.parse(text);
  } catch {
    // Refused below: the parser's own words would mean nothing to a player.
  }
  if (!isRecord(value)) throw new Error("the reply is not a JSON record");
  return value;
}
