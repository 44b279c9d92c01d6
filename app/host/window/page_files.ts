import { readFile } from "node:fs/promises";
import { extname, join } from "node:path";
import type { OriginHandler } from "../../desktop/private_origins.ts";

const CONTENT_TYPES: Readonly<Record<string, string>> = {
  ".html": "text/html; charset=utf-8",
  ".css": "text/css; charset=utf-8",
  ".js": "text/javascript; charset=utf-8",
  ".json": "application/json",
  ".map": "application/json",
  ".svg": "image/svg+xml",
  ".png": "image/png",
  ".woff2": "font/woff2",
};

/** Serves one folder's files. Addresses stay as written, so no escaped ".." can lead out of it. */
export const servePageFiles =
  (folder: string): OriginHandler =>
  async ({ pathname }) => {
    const type = CONTENT_TYPES[extname(pathname)];
    const body = type && (await readFile(join(folder, pathname)).catch(() => undefined));
    if (!body) return undefined;
    return { headers: { "Content-Type": type, "Cache-Control": "no-store" }, body };
  };
