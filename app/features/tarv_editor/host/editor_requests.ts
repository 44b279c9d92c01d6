/** The editor's page and the phone reach the editor's process through the host alone. */

import { readFile } from "node:fs/promises";
import type { OriginReply, OriginRequest } from "../../../desktop/private_origins.ts";
import { AnswerLost, askService, type ServiceAnswer } from "../../../host/services/ask_service.ts";
import { messageOf } from "../../../shared/errors.ts";
import { recordOf, textOf } from "../../../shared/loose_values.ts";
import { EDITOR_ORIGIN, editorRoutes } from "../shared/editor_host.ts";
import type { EditorProcess } from "./editor_process.ts";

/** A large save takes its time to read and to write, and its text is several times as long. */
const LIMITS = { withinMs: 190_000, largest: 256 * 1024 * 1024 };

type Asked = Pick<RequestInit, "method" | "headers" | "body">;

/** Of the address, only the path and the query count. */
function ask(process: string, { pathname, search }: URL, asked: Asked): Promise<ServiceAnswer> {
  const address = new URL(process);
  address.pathname = pathname;
  address.search = search;
  return askService(address.href, { ...asked, redirect: "error", ...LIMITS });
}

/** One that has just died may still count as running: what it has never heard goes to the next one. */
async function askRunning(editor: EditorProcess, url: URL, asked: Asked): Promise<ServiceAnswer> {
  const running = editor.address();
  try {
    if (running) return await ask(running, url, asked);
  } catch (error) {
    if (error instanceof AnswerLost) throw error;
  }
  return ask(await editor.start(), url, asked);
}

const refused = (status: number, error: string): OriginReply => ({
  status,
  headers: { "Content-Type": "application/json" },
  body: JSON.stringify({ success: false, error }),
});

/**
 * Serves the private origin of the editor's page. `pageFile` is that page: without a process, it at least says what is
 * missing.
 */
export const serveEditor =
  (editor: EditorProcess, pageFile: string) =>
  async (url: URL, { method, headers, body }: OriginRequest): Promise<OriginReply> => {
    const { Origin = EDITOR_ORIGIN, "Content-Type": type = "" } = headers;
    if (Origin !== EDITOR_ORIGIN) return refused(403, "This address is for the editor's own page.");
    if (url.pathname === "/" && !editor.address()) {
      return {
        headers: { "Content-Type": "text/html; charset=utf-8", "Cache-Control": "no-store" },
        body: await readFile(pageFile),
      };
    }
    try {
      const asked = { method, headers: { Origin, "Content-Type": type }, ...(method === "POST" && { body }) };
      const { reply, body: answer } = await askRunning(editor, url, asked);
      return { status: reply.status, headers: passedOn(reply), body: answer };
    } catch (error) {
      return refused(
        502,
        `The editor does not answer. Try it once more: it is then started again. (${messageOf(error)})`,
      );
    }
  };

const PASSED_ON = ["Content-Type", "Content-Security-Policy", "X-Content-Type-Options", "Cache-Control"];

const passedOn = ({ headers }: Response) =>
  Object.fromEntries(
    PASSED_ON.flatMap((name) => (headers.has(name) ? [[name, headers.get(name) ?? ""]] : [])),
  );

interface EditorFetchReply {
  status: number;
  contentType: string;
  body: string;
}

/** For the phone, which can't reach this computer's own addresses: the editor's routes, and nothing else. */
export const createEditorFetch =
  (editor: Pick<EditorProcess, "start">) =>
  async (request: unknown): Promise<EditorFetchReply> => {
    const { route, method, contentType, body } = recordOf(request);
    const isPath = typeof route === "string" && route.startsWith("/") && URL.canParse(route, EDITOR_ORIGIN);
    // Written in some ways, a path leads to another host.
    const address = isPath && new URL(route, EDITOR_ORIGIN);
    if (!address || address.origin !== EDITOR_ORIGIN) throw new Error("Invalid editor route");
    const verb = (textOf(method) || "GET").toUpperCase();
    const isRoute = Object.entries(editorRoutes).some(
      ([path, by]) => path === address.pathname && by === verb,
    );
    if (!isRoute) throw new Error("Unsupported editor route");
    const type = textOf(contentType) || "application/json";
    const { reply, body: answer } = await ask(await editor.start(), address, {
      method: verb,
      headers: { "Content-Type": type },
      ...(verb === "POST" && { body: typeof body === "string" ? body : "" }),
    });
    return {
      status: reply.status,
      contentType: reply.headers.get("content-type") || "application/json",
      body: answer.toString(),
    };
  };
