/** Brings the codes of the code site to this computer. */

import { queueSettingsWrite } from "../../../host/files/write_queue.ts";
import { writeFileWhole } from "../../../host/files/write_whole.ts";
import { askService, type Question } from "../../../host/services/ask_service.ts";
import { messageOf } from "../../../shared/errors.ts";
import { sha256 as digestOf } from "../../../shared/sha256.ts";
import type { CodeCatalogResult } from "../shared/code_catalog.ts";
import { codeSitePaths } from "../shared/code_site.ts";
import type { RunCatalogJob } from "./catalog_jobs.ts";

/** The site's page for people, where the relative addresses in its list begin. */
export const codesPage = (codeSite: string): string => new URL(codeSitePaths.codesPage, codeSite).href;

/** The whole list is a few megabytes, which a slow line needs its time for. */
const LIMITS = { withinMs: 60_000, largest: 32 * 1024 * 1024 };

const NO_LIST = "QEB has sent codes, but not what they are. All that was known stays.";

/** A copy of the site's list that is published elsewhere. */
interface Snapshot {
  url: string;
  sha256: string;
}

interface CodeSiteRefresh {
  /** The site's origin. */
  codeSite: string;
  /** Taken when the site gives no list. */
  snapshot?: Snapshot | undefined;
  /** Where its codes are kept; until there are new ones, the old ones stay. */
  file: string;
  /** The copy of its list that the catalog has now. */
  inUse?: string | undefined;
  runJob: RunCatalogJob;
}

/** Gives what the page is told of it. */
export async function refreshCodeSite({
  codeSite,
  snapshot,
  file,
  inUse,
  runJob,
}: CodeSiteRefresh): Promise<Partial<CodeCatalogResult>> {
  async function codesIn(answer: Uint8Array, source: string) {
    const read = await runJob("readSiteAnswer", answer, source, codesPage(codeSite), inUse);
    if (read.count === 0) throw new Error("QEB refresh returned no valid BL4 serials.");
    return { ...read, source, warnings: read.isList ? [] : [NO_LIST] };
  }

  async function fromSite() {
    const address = new URL(`${codeSitePaths.api}?action=catalog`, codeSite).href;
    return codesIn(await ask(address), address);
  }

  async function fromSnapshot(problem: unknown) {
    if (!snapshot) throw problem;
    const copy = await codesIn(await askForSnapshot(snapshot), snapshot.url);
    return { ...copy, warnings: ["These codes are from a published copy.", messageOf(problem)] };
  }

  const { count, contents, source, warnings } = await fromSite().catch(fromSnapshot);
  await queueSettingsWrite(file, () => writeFileWhole(file, contents));
  return { refreshed: count, cachePath: file, source, warnings };
}

async function ask(address: string, request: Pick<Question, "redirect"> = {}): Promise<Uint8Array> {
  const headers = { Accept: "application/json,text/plain,*/*" };
  const { reply, body } = await askService(address, { headers, ...request, ...LIMITS });
  if (!reply.ok) throw new Error(`QEB refresh failed: HTTP ${reply.status} from ${address}`);
  return body;
}

async function askForSnapshot({ url, sha256 }: Snapshot): Promise<Uint8Array> {
  const body = await ask(url, { redirect: "error" });
  if ((await digestOf(body)) === sha256) return body;
  throw new Error("QEB snapshot size or SHA-256 verification failed.");
}
