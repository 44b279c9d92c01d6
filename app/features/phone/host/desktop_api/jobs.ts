/** Runs each call of a phone once, and keeps what came of it until the phone has it. */

import { promisify } from "node:util";
import { gunzip } from "node:zlib";
import { messageOf } from "../../../../shared/errors.ts";
import { recordOf } from "../../../../shared/loose_values.ts";
import { PackedReply } from "../../../../shared/packed_reply.ts";
import type { DesktopJobState } from "../../shared/desktop_api.ts";
import { mobileGatewayOperations } from "../../shared/mobile_gateway.ts";
import { isPhoneId, LARGEST_BYTES } from "./limits.ts";
import { createShelf } from "./shelf.ts";

const MOST_RECEIPTS = 512;
const MOST_RUNNING = 24;
const MOST_ARGUMENTS = 8;
/** Of all results that still wait for their phones. */
const MOST_KEPT_BYTES = 192 * 1024 * 1024;

const NOT_FETCHED =
  "Finish downloading the previous desktop results first. Check completed operations before retrying.";
const RECEIVED = "This operation already completed and its result was received.";
const EXPIRED = "Desktop operation receipt expired. Check the result before retrying.";

interface Receipt {
  method: string;
  state: DesktopJobState["state"];
  ended: Promise<void>;
  /** The result, as JSON: it may be large, and is sent as it is. */
  value: Buffer;
  message?: string;
  isReceived?: true;
}

/** A phone may have asked at home, and fetch the result elsewhere. */
const withoutCode = ({ method, value }: Receipt): Buffer =>
  Object.hasOwn(mobileGatewayOperations, method)
    ? Buffer.from(JSON.stringify({ ...JSON.parse(value.toString()), pairingCode: "" }))
    : value;

/** Calls an operation of the application for a phone. */
export type CallOperation = (client: string, method: string, args: unknown[]) => unknown;

const NOTHING = Buffer.alloc(0);

const unpack = promisify(gunzip);

/** A packed reply is JSON already; parsing it would keep the host from everything else. */
const jsonOf = async (value: unknown): Promise<Buffer> =>
  value instanceof PackedReply
    ? unpack(Buffer.from(value.packed, "base64"), { maxOutputLength: LARGEST_BYTES })
    : Buffer.from(JSON.stringify(value) ?? "null");

export function createJobs(call: CallOperation, now: () => number) {
  const isRunning = ({ state }: Receipt): boolean => state === "running";
  const receipts = createShelf<Receipt>(now, (receipt) => !isRunning(receipt));

  async function run(client: string, method: string, args: unknown): Promise<Buffer> {
    if (!Array.isArray(args) || args.length > MOST_ARGUMENTS) throw new Error("Invalid desktop arguments");
    const value = await jsonOf(await call(client, method, args));
    const kept = receipts.things().reduce((sum, receipt) => sum + receipt.value.length, 0);
    if (value.length > LARGEST_BYTES || kept + value.length > MOST_KEPT_BYTES) throw new Error(NOT_FETCHED);
    return value;
  }

  function forget(receipt: Receipt | undefined): void {
    if (receipt && !isRunning(receipt)) Object.assign(receipt, { value: NOTHING, isReceived: true });
  }

  return {
    /** Gives the call's id. One that has come before does not run again, whatever became of it. */
    start(client: string, asked: unknown): string {
      const { id, method, args = [] } = recordOf(asked);
      if (!isPhoneId(id) || typeof method !== "string") throw new Error("Invalid desktop call");
      if (receipts.find(client, id)) return id;

      const tooMany = receipts.size() - MOST_RECEIPTS + 1;
      receipts.removeWhere(({ isReceived }) => isReceived === true, tooMany);
      const running = receipts.things().filter(isRunning).length;
      if (receipts.size() >= MOST_RECEIPTS || running >= MOST_RUNNING) {
        throw new Error("Desktop tools are busy. Wait for the current operations.");
      }
      const receipt: Receipt = { method, state: "running", value: NOTHING, ended: Promise.resolve() };
      receipts.put(client, id, receipt);
      const end = (outcome: Partial<Receipt>): void => {
        Object.assign(receipt, outcome);
        receipts.touch(client, id);
      };
      receipt.ended = Promise.resolve()
        .then(() => run(client, method, args))
        .then(
          (value) => end({ state: "done", value }),
          (error) => end({ state: "error", message: messageOf(error) }),
        );
      return id;
    },

    /** Settles once all of them have. */
    ended: async (client: string, ids: readonly string[]): Promise<void> =>
      void (await Promise.all(ids.map((id) => receipts.find(client, id)?.ended))),

    /**
     * What is to be told of a call, as JSON in pieces: a large result is not copied. The code that lets phones of the
     * network in is told there alone.
     */
    stateOf(client: string, id: string, isHome: boolean): Buffer[] {
      const receipt = receipts.find(client, id);
      const tell = (told: Omit<DesktopJobState, "id">) => Buffer.from(JSON.stringify({ id, ...told }));
      if (!receipt) return [tell({ state: "error", message: EXPIRED })];
      if (receipt.isReceived) return [tell({ state: "error", message: RECEIVED })];
      const { state, message } = receipt;
      const told = tell({ state, ...(message !== undefined && { message }) });
      if (state !== "done") return [told];
      const value = isHome ? receipt.value : withoutCode(receipt);
      return [told.subarray(0, -1), Buffer.from(',"value":'), value, Buffer.from("}")];
    },

    /** The phone has the result, or wants it no more. */
    received: (client: string, id: string): void => forget(receipts.find(client, id)),
    allReceived: (client: string): void => receipts.ofClient(client).forEach(forget),
    removeForgotten: receipts.removeForgotten,
  };
}
