/** Answers what paired phones ask of the application's own operations. */

import { messageOf } from "../../../../shared/errors.ts";
import { recordOf } from "../../../../shared/loose_values.ts";
import type { DesktopAnswer, PhoneDesktopReply, PhoneDesktopRequest } from "../../shared/desktop_api.ts";
import { compactingStatus } from "./compact_status.ts";
import { createEventRing } from "./event_ring.ts";
import { type CallOperation, createJobs } from "./jobs.ts";
import { isPhoneId } from "./limits.ts";
import { FORGOTTEN_MS } from "./shelf.ts";
import { createTransfers } from "./transfers.ts";
import { createUploads } from "./uploads.ts";

/**
 * Half of the 24 jobs that may run at once.
 */
const MOST_CALLS = 12;
/**
 * Holds for polled ids and for acknowledgements: too many ids refuse the poll, while surplus
 * acknowledgements are passed over.
 */
const MOST_IDS = 24;

/** A quick operation is answered in the same exchange. */
const START_MS = 120;

type Fields = Record<string, unknown>;

export function createMobileDesktopApi(call: CallOperation, now = Date.now) {
  const events = createEventRing();
  const jobs = createJobs(compactingStatus(call), now);
  const transfers = createTransfers(now);
  const uploads = createUploads(now);
  // One timer for the whole host, set anew by each sweep.
  let lastLook: NodeJS.Timeout | undefined;

  function removeForgotten(): void {
    for (const keeper of [jobs, transfers, uploads]) keeper.removeForgotten();
    // A phone that has left does not ask again, and what it left behind may be large.
    clearTimeout(lastLook);
    // Requests sweep as they come; this covers the time when none do. The timer sets itself again
    // after it fires, and unref lets the process end in spite of it.
    lastLook = setTimeout(removeForgotten, FORGOTTEN_MS).unref();
  }

  /** The news, and how the calls stand. */
  function tell(client: string, { cursor }: Fields, ids?: readonly string[], isHome = false) {
    const news = JSON.stringify(events.since(cursor));
    if (!ids) return transfers.pack<DesktopAnswer>(client, [Buffer.from(news)]);
    // The comma goes before each state but the first. An unknown id still yields a state, so no
    // comma is left without one.
    const states = ids.flatMap((id, at) => [Buffer.from(at ? "," : ""), ...jobs.stateOf(client, id, isHome)]);
    // Takes the closing brace off the news and goes on in the same object:
    // {"cursor":0,"events":[]} becomes {"cursor":0,"events":[],"jobs":[...]}. Joining bytes spares
    // parsing large results.
    const json = [Buffer.from(`${news.slice(0, -1)},"jobs":[`), ...states, Buffer.from("]}")];
    return transfers.pack<DesktopAnswer>(client, json);
  }

  const operations: Record<
    PhoneDesktopRequest["op"],
    (client: string, request: Fields, isHome: boolean) => DesktopAnswer | Promise<DesktopAnswer>
  > = {
    begin(client, request) {
      // Its page was loaded anew, and knows of nothing that was on its way.
      transfers.releaseAll(client);
      uploads.dropAll(client);
      // Drops finished results but keeps the receipts, so their ids do not run again. Jobs still
      // running are left as they are.
      jobs.allReceived(client);
      return tell(client, request);
    },
    async start(client, request, isHome) {
      const { calls } = request;
      if (!Array.isArray(calls) || !calls.length || calls.length > MOST_CALLS) {
        throw new Error("Invalid desktop batch");
      }
      // A refused call ends the request, but those before it in the batch go on. The phone can
      // send the batch again, since known ids do not run twice.
      const ids = calls.map((call) => jobs.start(client, call));
      let wait: NodeJS.Timeout | undefined;
      const inTime = new Promise((resolve) => {
        wait = setTimeout(resolve, START_MS);
      });
      // Whichever comes first: jobs that are not done after 120 ms are told as running, and the
      // phone polls for them.
      await Promise.race([jobs.ended(client, ids), inTime]);
      clearTimeout(wait);
      return tell(client, request, ids, isHome);
    },
    poll(client, request, isHome) {
      const { ids } = request;
      // An empty list is allowed: such a poll brings news and acknowledgements.
      if (!Array.isArray(ids) || ids.length > MOST_IDS || !ids.every(isPhoneId)) {
        throw new Error("Invalid operation receipts");
      }
      return tell(client, request, ids, isHome);
    },
    part: (client, { id, index }) => ({ base64: transfers.part(client, id, index) }),
    release(client, { id }) {
      transfers.release(client, id);
      return { released: true };
    },
    upload: (client, request) => ({ received: uploads.receive(client, request) }),
    // The call's id stands inside the uploaded JSON and is not the upload's. jobs.start gives it
    // back for tell to look up.
    uploadedStart: (client, request, isHome) =>
      tell(client, request, [jobs.start(client, uploads.take(client, request.id))], isHome),
  };

  function answer(asked: unknown, isHome: boolean): DesktopAnswer | Promise<DesktopAnswer> {
    // Comes first, so that this request cannot be served from something already expired.
    removeForgotten();
    const request = recordOf(asked);
    const { client, op, ack } = request;
    if (!isPhoneId(client)) throw new Error("Invalid phone session");
    // Done before the operation, so a result acknowledged here can make room for a call started by
    // the same request.
    if (Array.isArray(ack)) for (const id of ack.slice(0, MOST_IDS)) jobs.received(client, String(id));
    // Looks among own names alone, so an inherited one such as toString finds nothing.
    const run = Object.entries(operations).find(([name]) => name === op)?.[1];
    if (!run) throw new Error("Unknown desktop request");
    return run(client, request, isHome);
  }

  return {
    /** Never fails: a phone is told what went wrong. */
    async handle(request: unknown, { isHome } = { isHome: false }): Promise<PhoneDesktopReply> {
      try {
        // The await has to stand inside the try, or a rejected answer would escape the catch.
        return { ok: true, status: 200, data: { ok: true, reply: await answer(request, isHome) } };
      } catch (error) {
        return { ok: false, status: 400, data: { ok: false, message: messageOf(error) } };
      }
    },
    publish: events.publish,
  };
}
