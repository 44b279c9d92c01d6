/** The practice code site: it lists codes, and keeps those that it is sent until nobody reviews them. */

import { randomUUID } from "node:crypto";
import { existsSync, readFileSync } from "node:fs";
import type { IncomingMessage } from "node:http";
import { buffer } from "node:stream/consumers";
import { codeSitePaths } from "../../app/features/item_catalog/shared/index.ts";
import { queueSettingsWrite } from "../../app/host/files/write_queue.ts";
import { writeFileWhole } from "../../app/host/files/write_whole.ts";
import { messageOf } from "../../app/shared/errors.ts";
import { siteCodes } from "../../build/catalog_data/code_lists.ts";
import { pictureAt } from "./item_pictures.ts";
import { startLoopbackServer } from "./loopback_server.ts";

/** A code that waits for its review. */
interface PendingCode {
  id: string;
  fields: Record<string, string>;
  /** Its file, in Base64. */
  image: { name: string; type: string; base64: string };
}

interface Reply {
  status?: number;
  type?: string;
  body: string | Buffer;
}

const json = (body: object, status = 200): Reply => ({
  status,
  type: "application/json",
  body: JSON.stringify(body),
});

const refusal = (error: unknown): Reply => json({ success: false, message: messageOf(error) }, 400);

/** Where there is none, whoever asks waits until he gives up. */
const ANSWERS = {
  refused: json({ success: false, message: "The practice code site was told to refuse this." }),
  /** A submission is taken all the same. */
  empty: { body: "" },
  /** So do sites answer on which something is amiss. */
  "list after a warning": { body: `<br /><b>Warning</b>: Undefined index ${JSON.stringify(siteCodes)}` },
  "error page": { status: 502, type: "text/html", body: "<h1>502 Bad Gateway</h1>" },
  silence: undefined,
} satisfies Record<string, Reply | undefined>;

type SiteAnswer = keyof typeof ANSWERS;

const IMAGE_TYPES = ["image/png", "image/jpeg", "image/webp"];

/** Says what is wrong with a form that the site's own page would never send. */
async function readSubmission(form: FormData): Promise<PendingCode> {
  const { image, ...fields } = Object.fromEntries(form);
  const texts = Object.fromEntries(Object.entries(fields).map(([name, value]) => [name, String(value)]));
  const { action, listing = "", name, creator, category, type, base85, deserialized } = texts;
  const isWhole =
    action === "submit" &&
    ["Legit", "Modded"].includes(listing) &&
    name &&
    creator &&
    (type || !category) &&
    (base85?.startsWith("@U") || (!base85 && deserialized));
  if (!isWhole) throw new Error("This is no complete submission.");
  if (!(image instanceof Blob) || !image.size || !IMAGE_TYPES.includes(image.type)) {
    throw new Error("A submission needs a picture.");
  }
  const base64 = Buffer.from(await image.arrayBuffer()).toString("base64");
  return { id: randomUUID(), fields: texts, image: { name: image.name, type: image.type, base64 } };
}

interface CodeSiteSettings {
  /** Where submissions are kept; nowhere when left out. */
  file?: string;
  received?(code: PendingCode): void;
}

export type PracticeCodeSite = Awaited<ReturnType<typeof startCodeSite>>;

export async function startCodeSite({ file, received }: CodeSiteSettings = {}) {
  const pending: PendingCode[] = file && existsSync(file) ? JSON.parse(readFileSync(file, "utf8")) : [];
  const script: { answer: SiteAnswer; method: string; used: () => void }[] = [];

  async function submit(request: IncomingMessage): Promise<Reply> {
    const { "content-type": type = "" } = request.headers;
    const form = await new Response(await buffer(request), { headers: { "Content-Type": type } }).formData();
    const code = await readSubmission(form);
    pending.push(code);
    if (file) await queueSettingsWrite(file, () => writeFileWhole(file, JSON.stringify(pending)));
    received?.(code);
    return json({ success: true, editUrl: `${address}${codeSitePaths.api}?edit=${code.id}` });
  }

  /** Where a submitter would change his code. */
  function showPending(id: string): Reply {
    const code = pending.find((code) => code.id === id);
    if (!code) return { status: 404, body: "There is no such submission." };
    const lines = Object.entries(code.fields).map(([name, value]) => `${name}: ${value}`);
    return { body: ["This code waits for its review.", "", ...lines].join("\n") };
  }

  async function replyTo(request: IncomingMessage): Promise<Reply> {
    const { pathname, searchParams } = new URL(request.url ?? "", address);
    const picture = pictureAt(pathname);
    if (picture) return { type: "image/jpeg", body: picture };
    if (pathname !== codeSitePaths.api)
      return { status: 404, body: "The practice code site has no such page." };
    if (request.method === "POST") return submit(request);
    const edited = searchParams.get("edit");
    if (edited) return showPending(edited);
    if (searchParams.get("action") === "catalog") return json({ success: true, codes: siteCodes });
    return json({ success: false, message: "Unknown action." }, 400);
  }

  const { address, hangUp, stop } = await startLoopbackServer(async (request, response) => {
    // Pictures are asked for at any time.
    const isMeant = request.url?.startsWith(codeSitePaths.api);
    const at = script.findIndex(({ method }) => isMeant && method === request.method);
    const [{ answer, used } = {}] = at < 0 ? [] : script.splice(at, 1);
    used?.();
    const isTaken = !answer || answer === "empty";
    const own = isTaken ? await replyTo(request).catch(refusal) : undefined;
    const reply: Reply | undefined = answer ? ANSWERS[answer] : own;
    if (!reply) return;
    const { status = 200, type = "text/plain", body } = reply;
    response.writeHead(status, { "Content-Type": `${type}; charset=utf-8` }).end(body);
  });

  return {
    address,
    hangUp,
    stop,
    /** What was taken, the oldest first. */
    pending: pending as readonly PendingCode[],
    /** Chooses the answer to the next request for the list ("GET") or submission ("POST"); settles when it has come. */
    answerNext: (method: "GET" | "POST", answer: SiteAnswer) =>
      new Promise<void>((used) => {
        script.push({ method, answer, used });
      }),
  };
}
