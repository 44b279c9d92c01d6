/** A phone that does what a script says: it calls the application's operations as the phone's own page does. */

import { createHash, randomUUID } from "node:crypto";
import { setTimeout as sleep } from "node:timers/promises";
import { gunzipSync } from "node:zlib";
import type {
  DesktopAnswer,
  DesktopEventRow,
  DesktopJobState,
  News,
  PhoneDesktopReply,
  PhoneDesktopRequest,
} from "../../app/features/phone/shared/desktop_api.ts";

/** What fits into one message to the computer, with room for the envelope. */
const LARGEST_CALL = 1_000_000;
const PART_BYTES = 1024 * 1024;
const POLL_MS = 100;

/** Without the parts that are the same in each of a phone's requests. */
export type Asked = PhoneDesktopRequest extends infer Request
  ? Request extends PhoneDesktopRequest
    ? Omit<Request, "client">
    : never
  : never;

const digestOf = (bytes: Uint8Array): string => createHash("sha256").update(bytes).digest("hex");

/** `send` takes a request to the computer, whichever way. */
export function createScriptedPhone(send: (request: PhoneDesktopRequest) => Promise<PhoneDesktopReply>) {
  const client = randomUUID();
  const events: DesktopEventRow[] = [];
  let cursor = 0;

  async function ask(asked: Asked): Promise<DesktopAnswer> {
    const { data } = await send({ client, ...asked } as PhoneDesktopRequest);
    if (!data.ok) throw new Error(data.message);
    return data.reply;
  }

  /** The whole reply, also where it has to be fetched in parts. */
  async function whole<Reply extends DesktopAnswer>(asked: Asked): Promise<Reply> {
    const reply = await ask(asked);
    if (!("transfer" in reply)) return reply as Reply;
    const { id, parts, encoding, sha256 } = reply.transfer;
    const wire: Buffer[] = [];
    for (let index = 0; index < parts; index++) {
      const { base64 } = (await ask({ op: "part", id, index })) as { base64: string };
      wire.push(Buffer.from(base64, "base64"));
    }
    await ask({ op: "release", id });
    const bytes = Buffer.concat(wire);
    if (digestOf(bytes) !== sha256) throw new Error("The reply has changed on its way.");
    return JSON.parse((encoding === "gzip" ? gunzipSync(bytes) : bytes).toString());
  }

  async function jobs(asked: Asked): Promise<DesktopJobState[]> {
    const reply = await whole<News & { jobs: DesktopJobState[] }>({ ...asked, cursor } as Asked);
    cursor = reply.cursor;
    events.push(...reply.events);
    return reply.jobs;
  }

  async function upload(id: string, bytes: Buffer): Promise<void> {
    const parts = Math.ceil(bytes.length / PART_BYTES);
    const sha256 = digestOf(bytes);
    for (let index = 0; index < parts; index++) {
      const base64 = bytes.subarray(index * PART_BYTES, (index + 1) * PART_BYTES).toString("base64");
      await ask({ op: "upload", id, index, parts, base64, sha256 });
    }
  }

  return {
    client,
    /** What the computer has said by itself. */
    events: events as readonly DesktopEventRow[],
    /** Sends one request as it is. */
    ask,
    /** Calls an operation, waits until it has run, and gives what has come of it. */
    async call<Result>(method: string, ...args: unknown[]): Promise<Result> {
      const call = { id: randomUUID(), method, args };
      const bytes = Buffer.from(JSON.stringify(call));
      const isLarge = bytes.length > LARGEST_CALL;
      if (isLarge) await upload(call.id, bytes);
      let [job] = await jobs(isLarge ? { op: "uploadedStart", id: call.id } : { op: "start", calls: [call] });
      while (job?.state === "running") {
        await sleep(POLL_MS);
        [job] = await jobs({ op: "poll", ids: [call.id] });
      }
      await ask({ op: "poll", ids: [], ack: [call.id] });
      if (job?.state !== "done") throw new Error(job?.message);
      return job.value as Result;
    },
  };
}
