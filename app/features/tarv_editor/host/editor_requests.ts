/** The editor's page and the phone ask the host, each in its way, for the same. */

import { readFile } from "node:fs/promises";
import type { OriginReply, OriginRequest } from "../../../desktop/private_origins.ts";
import { log } from "../../../host/log.ts";
import { APP_ORIGIN } from "../../../host/window/begin_window.ts";
import { messageOf } from "../../../shared/errors.ts";
import { recordOf, textOf } from "../../../shared/loose_values.ts";
import { EDITOR_ORIGIN, editorRoutes } from "../shared/editor_host.ts";
import type { EditorService } from "./editor_service.ts";
import type { PublishersEditor } from "./publishers_editor.ts";

interface JsonReply extends OriginReply {
  status: number;
  body: string;
}

const json = (status: number, answer: object): JsonReply => ({
  status,
  headers: { "Content-Type": "application/json", "Cache-Control": "no-store" },
  body: JSON.stringify(answer),
});

const refused = (status: number, error: string) => json(status, { success: false, error });

const isRoute = (method: string, { pathname }: URL): boolean =>
  editorRoutes[pathname as keyof EditorService] === method;

async function answer(
  service: EditorService,
  method: string,
  { pathname, searchParams }: URL,
  body: string,
): Promise<JsonReply> {
  const route = pathname as keyof EditorService;
  try {
    const question = method === "POST" ? JSON.parse(body) : Object.fromEntries(searchParams);
    return json(200, { success: true, ...(await service[route](question as never)) });
  } catch (error) {
    if (error instanceof TypeError || error instanceof SyntaxError) {
      log(`The editor was asked for something odd: ${error.stack}`);
      return refused(400, "The editor does not understand this request.");
    }
    const needs_account = recordOf(error).needsAccount === true;
    return json(200, { success: false, error: messageOf(error), needs_account });
  }
}

/** What is built for the page, by its address. */
const FILES: Readonly<Record<string, [type: string, ...path: string[]]>> = {
  "/": ["text/html; charset=utf-8", "editor", "index.html"],
  "/language_catalog.json": ["application/json", "page", "language_catalog.json"],
};

/** Serves the private origin of the editor's page. */
export const serveEditor =
  (service: EditorService, built: (...names: string[]) => string) =>
  async (url: URL, { method, headers, body }: OriginRequest): Promise<OriginReply> => {
    // A page that has come into one of our frames may ask as well.
    if ((headers.Origin ?? EDITOR_ORIGIN) !== EDITOR_ORIGIN) {
      return refused(403, "This address is for the editor's own page.");
    }
    const [type, ...path] = FILES[url.pathname] ?? [];
    if (type) {
      const policy = `frame-ancestors ${APP_ORIGIN}`;
      return {
        headers: { "Content-Type": type, "Cache-Control": "no-store", "Content-Security-Policy": policy },
        body: await readFile(built(...path)),
      };
    }
    if (isRoute(method, url)) return answer(service, method, url, String(body));
    return refused(404, "There is nothing here.");
  };

interface EditorFetchReply {
  status: number;
  contentType: string;
  body: string;
}

/** For the phone, which can't reach addresses that only our windows know: the editor's routes, and nothing else. */
export const createEditorFetch =
  (service: EditorService, publishers?: PublishersEditor) =>
  async (request: unknown): Promise<EditorFetchReply> => {
    const { route, method, contentType, body } = recordOf(request);
    const isPath = typeof route === "string" && route.startsWith("/") && URL.canParse(route, EDITOR_ORIGIN);
    // Written in some ways, a path leads to another host.
    const address = isPath && new URL(route, EDITOR_ORIGIN);
    if (!address || address.origin !== EDITOR_ORIGIN) throw new Error("Invalid editor route");
    const verb = (textOf(method) || "GET").toUpperCase();
    if (!isRoute(verb, address)) throw new Error("Unsupported editor route");
    const text = typeof body === "string" ? body : "";
    const type = textOf(contentType) || "application/json";
    if (publishers) return publishers.ask(address, { method: verb, contentType: type, body: text });
    const reply = await answer(service, verb, address, text);
    return { status: reply.status, contentType: "application/json", body: reply.body };
  };
