import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { codeOf } from "../../../shared/errors.ts";
import { isRecord } from "../../../shared/plain_data.ts";

/**
 * The rows of the code catalogs that may carry a picture. Of two for the same item the later one counts, so what the
 * code site has sent last comes after all other lists.
 */
export async function catalogRows(profile: string): Promise<unknown[]> {
  const text = await readFile(join(profile, "bl4_qeb_codes.json"), "utf8").catch((error) => {
    if (codeOf(error) === "ENOENT") return "[]";
    throw error;
  });
  const saved: unknown = JSON.parse(text);
  const rows = isRecord(saved) ? saved.entries : saved;
  return Array.isArray(rows) ? rows : [];
}
