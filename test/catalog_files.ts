import { createHash } from "node:crypto";
import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { catalogPlaces } from "../app/features/data_catalogs/host/index.ts";
import { temporaryFolder } from "./temporary_folder.ts";

/** The folders of the data catalogs, without any yet. */
export const emptyPlaces = () => catalogPlaces(temporaryFolder(), temporaryFolder());

/** Writes a text as it is, and all else as JSON. */
export function put(folder: string, name: string, content: unknown): void {
  mkdirSync(folder, { recursive: true });
  writeFileSync(join(folder, name), typeof content === "string" ? content : JSON.stringify(content));
}

/** What a manifest says of a file with this content, but for `others`. */
export const entryOf = (path: string, content: string, others: Record<string, unknown> = {}) => ({
  path,
  url: path,
  sha256: createHash("sha256").update(content).digest("hex"),
  ...others,
});
