/**
 * Lets each request of the phone's count once. A relay could keep one and send it again, also after the next start: so
 * commands are noted on the disk before they go out.
 */

import { readFileSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";

/** How far the phone's clock may be from ours. */
const CLOCK_MS = 45_000;
/** By then, a request that is sent again is too old. */
const REMEMBERED_MS = 2 * CLOCK_MS;
const MAX_ID_LENGTH = 64;

export function createAcceptedRequests(profile: string, now: () => number) {
  const notes = join(profile, "remote-afk-commands.json");
  /** When each was accepted. What was noted is read once the first request comes. */
  let accepted: Map<string, number> | undefined;

  function readNotes(): Map<string, number> {
    try {
      return new Map(JSON.parse(readFileSync(notes, "utf8")));
    } catch {
      return new Map();
    }
  }

  /** The phone is not refused because of a note: the worst that can come of a missing one is a command sent twice. */
  function note(requests: Map<string, number>): void {
    try {
      writeFileSync(`${notes}.tmp`, JSON.stringify([...requests]));
      renameSync(`${notes}.tmp`, notes);
    } catch {}
  }

  return {
    /** Fails for a request that is too old, or has come before. One that changes nothing may come again after a start. */
    takeOnce(id: unknown, time: unknown, isCommand: boolean): void {
      const present = now();
      const isCurrent = typeof time === "number" && Math.abs(time - present) <= CLOCK_MS;
      if (typeof id !== "string" || id.length > MAX_ID_LENGTH || !isCurrent)
        throw new Error("Expired request");
      accepted ??= readNotes();
      for (const [known, since] of accepted) if (present - since > REMEMBERED_MS) accepted.delete(known);
      if (accepted.has(id)) throw new Error("Request already processed; refresh status");
      accepted.set(id, present);
      if (isCommand) note(accepted);
    },
    /** Nobody can open the old requests any more. */
    forget(): void {
      accepted = undefined;
      try {
        rmSync(notes, { force: true });
      } catch {}
    },
  };
}
