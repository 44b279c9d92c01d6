/**
 * The practice roll site: whoever has its newest catalog is told so, and tests tell it what to answer.
 */

import { kindIds } from "../../build/catalog_data/invented_codes.ts";
import { pictureAt } from "./item_pictures.ts";
import { sha256 } from "./library_entries.ts";
import { startLoopbackServer } from "./loopback_server.ts";
import { type RollCatalog, rollCatalog } from "./rolls.ts";

interface Reply {
  status: number;
  headers?: Record<string, string>;
  body?: string | Buffer;
}

export async function startRollSite() {
  /** Which copy each question was about, the oldest first; empty for none. */
  const copies: string[] = [];
  let change = (catalog: RollCatalog): unknown => catalog;
  let refusal: Reply | undefined;

  function answerAbout(copy: string): Reply {
    copies.push(copy);
    if (refusal) return refusal;
    const body = JSON.stringify(change(rollCatalog(kindIds, address)));
    const etag = `"${sha256(body)}"`;
    if (copy === etag) return { status: 304, headers: { ETag: etag } };
    return { status: 200, headers: { "Content-Type": "application/json", ETag: etag }, body };
  }

  function replyTo(path: string, copy: string): Reply {
    if (path === "/api/v1/catalog") return answerAbout(copy);
    const picture = pictureAt(path);
    if (picture) return { status: 200, headers: { "Content-Type": "image/jpeg" }, body: picture };
    return { status: 404, body: "The practice roll site has no such page." };
  }

  const { address, stop } = await startLoopbackServer(({ url = "", headers }, response) => {
    const { status, headers: replied, body } = replyTo(url, headers["if-none-match"] ?? "");
    response.writeHead(status, replied).end(body);
  });

  return {
    address,
    stop,
    copies: copies as readonly string[],
    /** Until it is told otherwise; `retryAfter` is in seconds, or a date. */
    refuse(status: number, retryAfter?: string): void {
      refusal = { status, ...(retryAfter && { headers: { "Retry-After": retryAfter } }) };
    },
    /** From now on, the catalog is what this makes of it. */
    publish(how: (catalog: RollCatalog) => unknown): void {
      refusal = undefined;
      change = how;
    },
  };
}
