/** Which codes can't be brought to another level: they are left out, and the player reads why. */

import type { HostResult } from "../../../shared/page_api.ts";

const MOST_LISTED = 8;

interface Row {
  name: string;
  source: string;
  listing: string;
}

type Result = HostResult | undefined;

export interface LevelCheck<Code> {
  codes: readonly Code[];
  /** One line for each that is left out, but for many. */
  failures: readonly string[];
}

const labelOf = ({ name, source, listing }: Row, at: number): string => {
  const list = source || listing;
  return `${at + 1}. ${name.trim() || "Selected BL4 code"}${list ? ` (${list})` : ""}`;
};

/** The results stand in the order of the codes. */
export function withoutStuckCodes<Code extends Row>(
  codes: readonly Code[],
  results: readonly Result[],
): LevelCheck<Code> {
  const failures = codes.flatMap((code, at) => {
    const { ok, message } = results[at] ?? { ok: false, message: "No decode result returned." };
    return ok ? [] : `${labelOf(code, at)} - ${message || "could not decode"}`;
  });
  const more = failures.length - MOST_LISTED;
  return {
    codes: codes.filter((_, at) => results[at]?.ok),
    failures: more > 0 ? [...failures.slice(0, MOST_LISTED), `...and ${more} more.`] : failures,
  };
}
