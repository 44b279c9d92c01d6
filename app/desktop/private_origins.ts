import { messageOf } from "../shared/errors.ts";
import type { DevtoolsSession } from "./devtools_pipe.ts";

export interface OriginReply {
  status?: number;
  headers: Readonly<Record<string, string>>;
  body: string | Uint8Array;
}

export interface OriginRequest {
  method: string;
  headers: Readonly<Record<string, string>>;
  body: Buffer;
}

type Answer = OriginReply | undefined | Promise<OriginReply | undefined>;

/** Answers one request by its address; undefined means that there is no such thing here. */
export type OriginHandler = (url: URL) => Answer;

/** Web origins ("https://app.zorv.localhost") that exist inside our windows alone, each with its handler. */
export type PrivateOrigins = Readonly<Record<string, (url: URL, request: OriginRequest) => Answer>>;

const NOT_FOUND: OriginReply = { status: 404, headers: { "Content-Type": "text/plain" }, body: "Missing" };

/**
 * Answers all requests to private origins without any network: the page gets a secure context and
 * lasting storage, and no other program can reach or imitate what is served. Frames are answered as well.
 * Nothing is handed out before `ready` has settled.
 */
export async function servePrivateOrigins(
  session: DevtoolsSession,
  origins: PrivateOrigins,
  ready: Promise<unknown>,
): Promise<void> {
  session.on("Fetch.requestPaused", async ({ requestId, request }) => {
    let reply = NOT_FOUND;
    try {
      const url = new URL(request.url);
      const { method, headers, postDataEntries = [] } = request;
      const body = Buffer.concat(postDataEntries.map(({ bytes = "" }) => Buffer.from(bytes, "base64")));
      reply = (await origins[url.origin]?.(url, { method, headers, body })) ?? NOT_FOUND;
    } catch (error) {
      reply = { ...NOT_FOUND, status: 500, body: messageOf(error) };
    }
    const { status = 200, headers } = reply;
    // The first page is large, and the browser not ready for it: until then, there is time to encode it.
    const body = Buffer.from(reply.body).toString("base64");
    await ready.catch(() => {});
    await session
      .send("Fetch.fulfillRequest", {
        requestId,
        responseCode: status,
        responseHeaders: Object.entries(headers).map(([name, value]) => ({ name, value })),
        body,
      })
      // The page may have gone, or have given the request up.
      .catch(() => {});
  });
  await session.send("Fetch.enable", {
    patterns: Object.keys(origins).map((origin) => ({ urlPattern: `${origin}/*` })),
  });
}
