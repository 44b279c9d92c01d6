/**
 * The practice community library: it keeps folders, checks what it is sent and lets it be reviewed, and tests tell it
 * what to answer.
 */

import type { IncomingMessage } from "node:http";
import { text } from "node:stream/consumers";
import { communityFolderContract } from "../../app/features/community/shared/index.ts";
import { messageOf } from "../../app/shared/errors.ts";
import { recordOf, textOf } from "../../app/shared/loose_values.ts";
import { createLibraryEntries, type LibraryContents, type LibraryEntry, Refusal } from "./library_entries.ts";
import { startLoopbackServer } from "./loopback_server.ts";
import { reviewDesk } from "./review_desk.ts";

interface LibraryCall {
  method: string;
  /** With its query. */
  path: string;
  key: string;
  body: string;
}

interface Reply {
  status?: number;
  headers?: Record<string, string>;
  body: string | Uint8Array;
}

/**
 * - `lost`: done, and the connection cut before the reply
 * - `falsified`: with another title than the one of which the digest was taken
 * - `oversized`: longer than anybody should read
 * - `broken`: with what is no JSON
 * - `elsewhere`: led to another address
 */
type LibraryAnswer = "lost" | "falsified" | "oversized" | "broken" | "elsewhere";

const ANSWERS: Record<LibraryAnswer, (reply: Reply) => Reply | undefined> = {
  lost: () => undefined,
  falsified: ({ body, ...reply }) => ({ ...reply, body: String(body).replace('"title":"', '"title":"Not ') }),
  oversized: () => json({ filling: "x".repeat(20 * 1024 * 1024) }),
  broken: () => ({ body: "<h1>This is no JSON" }),
  elsewhere: () => ({ status: 307, headers: { Location: "/elsewhere" }, body: "" }),
};

/** The longest code that the game takes. */
const LONGEST_CODE = 8192;

const json = (body: object): Reply => ({
  headers: { "Content-Type": "application/json" },
  body: JSON.stringify({ ok: true, ...body }),
});

const inShort = ({ id, status, review_note }: LibraryEntry): Reply => json({ id, status, review_note });

export type PracticeLibrary = Awaited<ReturnType<typeof startCommunityLibrary>>;

export async function startCommunityLibrary(contents: LibraryContents = {}) {
  const entries = createLibraryEntries(contents);
  const calls: LibraryCall[] = [];
  const script: { to: string; answer?: LibraryAnswer; held?: (goOn: () => void) => void }[] = [];

  function list(query: URLSearchParams): Reply {
    const search = (query.get("q") ?? "").toLowerCase();
    const found = entries
      .withStatus("approved")
      .filter(({ folder }) => `${folder.title}\n${folder.creator}`.toLowerCase().includes(search));
    const offset = Number(query.get("offset"));
    const end = offset + Number(query.get("limit"));
    const folders = found.slice(offset, end).map(({ id, status, folder: { title, creator, items } }) => {
      return { id, title, creator, item_count: items.length, status };
    });
    return json({ folders, next: end < found.length ? end : null });
  }

  async function whole(entry: LibraryEntry): Promise<Reply> {
    const { id, folder, status, review_note } = entry;
    return json({
      id,
      folder,
      status,
      review_note,
      digest: await communityFolderContract.folderDigest(folder),
      oversized_count: folder.items.filter(({ serial }) => serial.length > LONGEST_CODE).length,
      item_details: entries.detailsOf(entry, address),
    });
  }

  /** A button of the portal was pressed. */
  function decide(form: URLSearchParams): Reply {
    const note = form.get("note") ?? "";
    for (const [name, value] of form) {
      if (name === "approve") entries.review(value, "approved", note);
      if (name === "reject") entries.review(value, "rejected", note);
      if (name === "lose") answerNext("lost", "POST /submissions");
      if (name === "falsify") answerNext("falsified", "GET /folders/");
    }
    return { status: 303, headers: { Location: "/portal" }, body: "" };
  }

  /** What follows a route that ends in a slash is an id. */
  const routes: Record<string, (call: LibraryCall, id: string) => Reply | Promise<Reply>> = {
    "GET /folders": ({ path }) => list(new URL(path, address).searchParams),
    "GET /folders/": (_call, id) => whole(entries.publicEntry(id)),
    "POST /submissions"({ body, key }) {
      const { id, folder } = recordOf(JSON.parse(body));
      return inShort(entries.submit(textOf(id), folder, key));
    },
    "GET /submissions/": ({ key }, id) => whole(entries.ownEntry(id, key)),
    "DELETE /submissions/": ({ key }, id) => inShort(entries.withdraw(id, key)),
    "GET /images/": ({ key }, id) => ({
      headers: { "Content-Type": "image/jpeg" },
      body: entries.picture(id, key),
    }),
    "GET /portal": () => ({
      headers: { "Content-Type": "text/html" },
      body: reviewDesk(entries.withStatus("pending")),
    }),
    "POST /portal": ({ body }) => decide(new URLSearchParams(body)),
  };

  async function replyTo(request: IncomingMessage): Promise<Reply | undefined> {
    const { method = "", url: path = "", headers } = request;
    const key = headers.authorization?.replace("Bearer ", "") ?? "";
    const call = { method, path, key, body: await text(request) };
    calls.push(call);
    const [, place = "", id = ""] = /^(\/[^/?]*\/?)([^?]*)/.exec(path) ?? [];
    const to = `${method} ${place}`;
    const route = routes[to];
    if (!route) throw new Refusal(404, `The practice library has no ${to}.`);
    const reply = await route(call, id);
    const at = script.findIndex((scripted) => scripted.to === to);
    const [scripted] = at < 0 ? [] : script.splice(at, 1);
    if (scripted?.held) await new Promise<void>(scripted.held);
    return scripted?.answer ? ANSWERS[scripted.answer](reply) : reply;
  }

  /** Chooses the answer to the next call for `to`, such as "GET /folders/". What that asks for is done. */
  function answerNext(answer: LibraryAnswer, to: string): void {
    script.push({ answer, to });
  }

  const { address, stop } = await startLoopbackServer(async (request, response) => {
    const reply = await replyTo(request).catch((error) => ({
      ...json({ ok: false, message: messageOf(error) }),
      status: error instanceof Refusal ? error.status : 400,
    }));
    if (reply) response.writeHead(reply.status ?? 200, reply.headers).end(reply.body);
    else response.destroy();
  });

  return {
    address,
    stop,
    /** What was asked, the oldest first. */
    calls: calls as readonly LibraryCall[],
    /** Decides about a submission. */
    review: entries.review,
    answerNext,
    /** Settles when the next call for `to` has come. That one waits until the function given is called. */
    holdNext: (to: string) => new Promise<() => void>((held) => script.push({ to, held })),
  };
}
