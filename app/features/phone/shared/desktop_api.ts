/**
 * How a paired phone uses the application's own operations: what it asks, and what it is told. The way there, in the
 * same room or from afar, changes nothing of it.
 *
 * A call is a job with an id of the phone's own making. Sent again under that id, since a reply was lost, it does not run
 * again.
 */

interface DesktopCall {
  id: string;
  method: string;
  args?: unknown[];
}

interface Client {
  /** The same for all that one phone asks. */
  client: string;
  /** Results that have arrived, by the ids of their calls: they need not be kept any more. */
  ack?: string[];
}

interface Listening extends Client {
  /** The `cursor` of the last reply. */
  cursor?: number;
}

export type PhoneDesktopRequest =
  | (Listening & { op: "begin" })
  | (Listening & { op: "start"; calls: DesktopCall[] })
  | (Listening & { op: "poll"; ids: string[] })
  | (Client & { op: "part"; id: string; index: number })
  | (Client & { op: "release"; id: string })
  | (Client & { op: "upload"; id: string; index: number; parts: number; base64: string; sha256: string })
  | (Listening & { op: "uploadedStart"; id: string });

export interface DesktopJobState {
  id: string;
  state: "running" | "done" | "error";
  value?: unknown;
  message?: string;
}

/** What the host says by itself. */
export interface DesktopEventRow {
  sequence: number;
  channel: string;
  payload: unknown;
}

/** Stands for a reply that is too large for one message. */
export interface DesktopTransferTicket {
  transfer: {
    id: string;
    parts: number;
    bytes: number;
    decodedBytes: number;
    encoding: "gzip" | "identity";
    sha256: string;
  };
}

export interface News {
  cursor: number;
  events: DesktopEventRow[];
}

export type DesktopAnswer =
  | News
  | (News & { jobs: DesktopJobState[] })
  | { base64: string }
  | { released: true }
  | { received: number }
  | DesktopTransferTicket;

/** In the shape in which the game's replies travel. */
export type PhoneDesktopReply =
  | { ok: true; status: 200; data: { ok: true; reply: DesktopAnswer } }
  | { ok: false; status: 400; data: { ok: false; message: string } };
