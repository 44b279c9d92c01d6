/**
 * Lets each request of the phone's count once. A relay could keep one and send it again, also after the next start: so
 * commands are noted on the disk before they go out.
 */

import { appendFileSync, readFileSync, renameSync, rmSync } from "node:fs";
import { join } from "node:path";

/** How far the phone's clock may be from ours. */
const CLOCK_MS = 45_000;
/** By then, a request that is sent again is too old. */
const REMEMBERED_MS = 2 * CLOCK_MS;
const MAX_ID_LENGTH = 64;

/** The phone is not refused because of a note: the worst that can come of a missing one is a command sent twice. */
function attempt(run: () => void): void {
  try {
    run();
  } catch {}
}

export function createAcceptedRequests(profile: string, now: () => number) {
  const notes = join(profile, "remote-afk-commands.txt");
  /** The notes before: by the time they are replaced, nothing in them counts any more. */
  const olderNotes = `${notes}.old`;
  let notedSince = 0;
  /** When each was accepted. What was noted is read once the first request comes. */
  let accepted: Map<string, number> | undefined;

  function readNotes(): Map<string, number> {
    notedSince = now();
    const found = new Map<string, number>();
    for (const path of [olderNotes, notes]) {
      attempt(() => {
        for (const [, time, key = ""] of readFileSync(path, "utf8").matchAll(/^(\d+) (\S*)$/gm)) {
          found.set(key, Number(time));
        }
      });
    }
    return found;
  }

  /** Not flushed: what has been written outlives this process, and that is soon enough. */
  function note(key: string, present: number): void {
    if (present - notedSince > REMEMBERED_MS) {
      notedSince = present;
      attempt(() => renameSync(notes, olderNotes));
    }
    // What a crash has left half written ends there.
    attempt(() => appendFileSync(notes, `\n${present} ${key}`));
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
      const key = Buffer.from(id).toString("base64url");
      if (accepted.has(key)) throw new Error("Request already processed; refresh status");
      accepted.set(key, present);
      if (isCommand) note(key, present);
    },
    /** Nobody can open the old requests any more. */
    forget(): void {
      accepted = undefined;
      for (const path of [notes, olderNotes]) attempt(() => rmSync(path, { force: true }));
    },
  };
}
