import { randomUUID } from "node:crypto";
import { mkdir, readdir } from "node:fs/promises";
import { join } from "node:path";
import { removeFile } from "../../../host/files/held_files.ts";
import { writeFileWhole } from "../../../host/files/write_whole.ts";
import { log } from "../../../host/log.ts";
import { askService } from "../../../host/services/ask_service.ts";
import { recordsOf } from "../../../shared/loose_values.ts";
import { isRecord } from "../../../shared/plain_data.ts";
import type { FailureReport, ReportFile } from "../shared/failure_reporting.ts";
import { isFolder, readPlainFile, statOf } from "./plain_files.ts";

const MAX_REPORTS = 20;
const MAX_REPORT_BYTES = 30 * 1024 * 1024;

const REPORT = /^[0-9a-f-]{36}\.json$/;
/** Also one that was still being written when the application ended. */
const BEGUN_REPORT = /^[0-9a-f-]{36}\.json/;

const isDump = (file: ReportFile): boolean =>
  file.kind === "binary" || "base64" in file || /\.dmp$/i.test(file.name);

export const hasDump = ({ files }: FailureReport): boolean => recordsOf(files).some(isDump);

export const withoutDumps = (report: FailureReport): FailureReport => ({
  ...report,
  files: recordsOf(report.files).filter((file) => !isDump(file)),
});

/** The reports that wait to be sent. Whatever changes them runs within `queueSettingsWrite`. */
export function createOutbox(folder: string) {
  const namesLike = async (pattern: RegExp): Promise<string[]> =>
    (await isFolder(folder)) ? (await readdir(folder)).filter((name) => pattern.test(name)) : [];
  const write = (name: string, report: FailureReport) =>
    writeFileWhole(join(folder, name), JSON.stringify(report), { mode: 0o600 });
  const remove = (name: string) => removeFile(join(folder, name));

  /** The small ones first: a dump that is too large for the player's line must not hold up the others. */
  async function names(): Promise<string[]> {
    const sized = (await namesLike(REPORT)).map(async (name) => ({
      name,
      size: (await statOf(join(folder, name)))?.size ?? 0,
    }));
    return (await Promise.all(sized)).sort((one, other) => one.size - other.size).map(({ name }) => name);
  }

  /** Nothing for a report that can't be read: it stays until reporting is switched off. */
  async function read(name: string): Promise<FailureReport | undefined> {
    try {
      const file = await readPlainFile(join(folder, name), MAX_REPORT_BYTES);
      if (!file) return undefined;
      const report: unknown = JSON.parse(file.bytes.toString());
      if (isRecord(report)) return report as unknown as FailureReport;
    } catch {
      // Said below.
    }
    log("Skipping unreadable queued report", "[ZORV]");
    return undefined;
  }

  return {
    folder,
    names,
    read,
    remove,
    /** False when there is no room for it. */
    async add(report: FailureReport): Promise<boolean> {
      await mkdir(folder, { recursive: true, mode: 0o700 });
      if (!(await isFolder(folder)) || (await names()).length >= MAX_REPORTS) return false;
      await write(`${randomUUID()}.json`, report);
      return true;
    },
    async stripDumps(): Promise<void> {
      for (const name of await names()) {
        const report = await read(name);
        if (report && hasDump(report)) await write(name, withoutDumps(report));
      }
    },
    async empty(): Promise<void> {
      await Promise.all((await namesLike(BEGUN_REPORT)).map(remove));
    },
  };
}

const LARGEST_ANSWER = 64 * 1024;

/** Fails unless the service has taken the report in time; `stop` ends it at once. */
export async function postReport(
  service: string,
  report: FailureReport,
  withinMs: number,
  stop: AbortSignal,
): Promise<void> {
  const { reply } = await askService(new URL("/v1/reports", service).href, {
    method: "POST",
    headers: { "Content-Type": "application/json" },
    body: JSON.stringify(report),
    redirect: "error",
    withinMs,
    largest: LARGEST_ANSWER,
    stop,
  });
  if (!reply.ok) throw new Error(`Report inbox returned ${reply.status}`);
}
