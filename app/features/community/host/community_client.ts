import { randomUUID } from "node:crypto";
import type { SecureStrings } from "../../../desktop/system/secure_strings.ts";
import { createJobQueue } from "../../../shared/job_queue.ts";
import { isOnThisComputer } from "../../../shared/loopback.ts";
import { recordOf, textOf } from "../../../shared/loose_values.ts";
import type { CommunityFolderCall, CommunityFolderReply, CommunityReply } from "../shared/community_calls.ts";
import { folderDigest, ID, normalize } from "../shared/community_folder_contract.ts";
import type { LibraryReply } from "./library_reply.ts";
import { type Library, type LibraryRequest, libraryRequests } from "./library_request.ts";
import { withOwnPictures } from "./own_pictures.ts";
import { createOwnershipFile, type OwnedSubmission } from "./ownership_file.ts";

const FOLDERS_A_PAGE = 100;
const LONGEST_SEARCH = 100;
const FRESH_MS = 60_000;

export interface CommunityClientSettings extends Omit<Library, "origin"> {
  profile: string;
  secureStrings: SecureStrings;
  /** The library's address. */
  endpoint: string;
}

export type CommunityClient = ReturnType<typeof createCommunityClient>;
type ClientCall = Exclude<CommunityFolderCall, "import">;
type Payload = Record<string, unknown>;
type Operation = (payload: Payload) => Promise<LibraryReply>;

/** Alone speaks with the library, and alone has the keys to what the user has submitted. */
export function createCommunityClient({
  profile,
  secureStrings,
  endpoint,
  ...settings
}: CommunityClientSettings) {
  const origin = libraryOrigin(endpoint);
  const ask = libraryRequests({ origin, ...settings });
  const owned = createOwnershipFile(profile, secureStrings);
  const inTurn = createJobQueue(1);

  /** The public folder that came last. */
  let latest: { id: string; reply: LibraryReply; until: number } | undefined;

  async function request(route: string, options: LibraryRequest = {}): Promise<LibraryReply> {
    const reply = await ask(route, options);
    const { key } = options;
    if (key === undefined || !reply.folder || reply.status === "approved") return reply;
    const { presentations } = reply as unknown as CommunityFolderReply;
    return { ...reply, presentations: await withOwnPictures(presentations, key, origin) };
  }

  /** Asks for something that needs the key, and notes what the library says of the submission. */
  async function askAsOwner(
    { folder, ...entry }: OwnedSubmission,
    route: string,
    options: LibraryRequest,
  ): Promise<LibraryReply> {
    const reply = await request(route, { ...options, key: await owned.keyOf(entry) });
    const answered = { ...entry, status: textOf(reply.status), review_note: textOf(reply.review_note) };
    const submissions = await owned.read();
    await owned.write(submissions.map((other) => (other.id === entry.id ? answered : other)));
    return reply;
  }

  const send = (entry: OwnedSubmission): Promise<LibraryReply> =>
    askAsOwner(entry, "/submissions", { method: "POST", body: { id: entry.id, folder: entry.folder } });

  async function submissionOf({ id }: Payload): Promise<OwnedSubmission> {
    const submissions = await owned.read();
    const wanted = folderIdIn(id, origin);
    const entry = submissions.find((entry) => entry.id === wanted);
    if (!entry) throw new Error("This PC does not have that submission key.");
    return entry;
  }

  async function submit(payload: Payload): Promise<LibraryReply> {
    const folder = normalize(payload.folder);
    const submissions = await owned.read();
    const digest = await folderDigest(folder);
    // Its reply was lost: under its id, the library takes it for the same one.
    const unanswered = submissions.find((entry) => entry.digest === digest && entry.status === "sending");
    if (unanswered) return send({ ...unanswered, folder });
    const entry = {
      id: randomUUID(),
      title: folder.title,
      digest,
      secret: await owned.newSecret(),
      status: "sending",
      folder,
    };
    await owned.write([...submissions, entry]);
    return send(entry);
  }

  const operations: Record<ClientCall, Operation> = {
    async list({ q, offset, limit }) {
      const query = new URLSearchParams({
        q: textOf(q).slice(0, LONGEST_SEARCH),
        offset: String(offset ?? 0),
        limit: String(limit ?? FOLDERS_A_PAGE),
      });
      return request(`/folders?${query}`);
    },
    async get(payload) {
      const id = folderIdIn(payload.id, origin);
      const reply = await request(`/folders/${id}`);
      latest = { id, reply, until: Date.now() + FRESH_MS };
      return reply;
    },
    async info() {
      await owned.read();
      return { ok: true, endpoint: origin };
    },
    async mine() {
      const submissions = (await owned.read()).map(({ secret, folder, ...told }) => told);
      return { ok: true, submissions };
    },
    submit: (payload) => inTurn(() => submit(payload)),
    status: (payload) =>
      inTurn(async () => {
        const entry = await submissionOf(payload);
        return askAsOwner(entry, `/submissions/${entry.id}`, {});
      }),
    withdraw: (payload) =>
      inTurn(async () => {
        const entry = await submissionOf(payload);
        return askAsOwner(entry, `/submissions/${entry.id}`, { method: "DELETE" });
      }),
    retry: (payload) =>
      inTurn(async () => {
        const entry = await submissionOf(payload);
        if (entry.folder) return send(entry);
        throw new Error("This submission has already been received. Refresh its status.");
      }),
  };

  return {
    endpoint: origin,
    /** A folder that has just come, once: whoever goes on with it need not wait for the library again. */
    takeFresh(id: unknown): CommunityReply<"get"> | undefined {
      if (latest?.id !== folderIdIn(id, origin)) return undefined;
      const { reply, until } = latest;
      latest = undefined;
      return Date.now() < until ? (reply as unknown as CommunityReply<"get">) : undefined;
    },
    /** Runs any operation but "import", whatever the caller sends along. */
    async dispatch<Name extends ClientCall>(operation: Name, payload?: unknown) {
      if (!Object.hasOwn(operations, operation)) throw new Error("Unknown community folder action.");
      return (await operations[operation](recordOf(payload))) as CommunityReply<Name>;
    },
  };
}

/** Keys are sent there, so nobody may listen on the way. */
function libraryOrigin(address: string): string {
  const url = URL.canParse(address) ? new URL(address) : undefined;
  const isSafe = url?.protocol === "https:" || (url?.protocol === "http:" && isOnThisComputer(url));
  if (url && isSafe) return url.origin;
  throw new Error("Community folders require HTTPS.");
}

/** The id of a folder that is given by it, or by the link that players share. */
function folderIdIn(value: unknown, origin: string): string {
  const text = textOf(value);
  if (ID.test(text)) return text;
  if (!URL.canParse(text)) throw new Error("Paste a community folder link or ID.");
  const link = new URL(text);
  if (link.origin !== origin) throw new Error("This is not an ZORV community folder link.");
  const [, id = ""] = /^\/(?:share|folders)\/([\da-f-]+)$/i.exec(link.pathname) ?? [];
  if (!ID.test(id)) throw new Error("Invalid folder link.");
  return id;
}
