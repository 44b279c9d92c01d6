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

/**
 * Serves one folder's files. Addresses stay as written, so no escaped ".." can lead out of it. The first page is read at
 * once: the browser will ask for it.
 */
export function servePageFiles(folder: string, first: string): OriginHandler {
  const read = (name: string) => readFile(join(folder, name)).catch(() => undefined);
  let ready: ReturnType<typeof read> | undefined = read(first);
  return async ({ pathname }) => {
    const type = CONTENT_TYPES[extname(pathname)];
    const found = pathname === `/${first}` && ready ? ready : read(pathname);
    // Read anew whenever the page is loaded anew.
    if (found === ready) ready = undefined;
    const body = type && (await found);
    if (!body) return undefined;
    // The editor in its frame has an origin of its own, and the same type faces.
    const headers = { "Content-Type": type, "Cache-Control": "no-store", "Access-Control-Allow-Origin": "*" };
    return { headers, body };
  };
}
