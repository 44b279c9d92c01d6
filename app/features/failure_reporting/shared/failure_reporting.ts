import { forPageOnly, type PageMethods } from "../../../shared/page_api.ts";

export interface FailureReportingPrefs {
  enabled: boolean;
  /** Whether the game's crash dumps go along: memory of the game, in which nothing can be redacted. */
  includeDumps: boolean;
  /** Since when the user allows reports, as an ISO time; empty while they are off. */
  enabledAt: string;
}

export type FailureReportingChoice = Pick<FailureReportingPrefs, "enabled" | "includeDumps">;

export type ReportFile = { name: string } & (
  | { kind: "text"; text: string }
  | { kind: "binary"; base64: string }
);

export type Failure = { occurredAt: string; files: ReportFile[] } & (
  | { kind: "command_failure"; action: string; status: number; message: string }
  | { kind: "desktop_failure"; action: string; message: string }
  | { kind: "game_crash" }
);

/** What the report service gets: texts are redacted, and there is no dump unless the user allows it. */
export type FailureReport = Failure & { version: 1; appVersion: string };

export const failureReportingOperations = {
  failureReportingGet: forPageOnly<[], FailureReportingPrefs>(),
  /** Fails when the choice can't be kept. */
  failureReportingSet: forPageOnly<[choice: FailureReportingChoice], FailureReportingPrefs>(),
  /** Whom the game or its log has named: no report may. The game may be closed when one is written. */
  playersNamed: forPageOnly<[], string[]>(),
};

declare global {
  interface ZorvApi extends PageMethods<typeof failureReportingOperations> {}
}
