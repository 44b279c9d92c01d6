import { createHash } from "node:crypto";
import { readFile } from "node:fs/promises";
import { join } from "node:path";
import type { OriginHandler } from "../../../../desktop/private_origins.ts";
import { CARD_ADDRESS } from "../../shared/card_document.ts";
import type { CardFolders } from "../native_card_protocol.ts";

/** What changes when cards would look different: their document, its pictures and fonts, and how they are captured. */
export async function renderRevision(serve: OriginHandler, { root, built }: CardFolders): Promise<string> {
  const document = await serve(new URL(CARD_ADDRESS));
  const lists = [
    join(root, "manifest.json"),
    join(root, "supplemental-manifest.json"),
    join(built, "capture.txt"),
  ];
  const digest = createHash("sha256").update(document?.body ?? "");
  // Without a list of its files, the card's folder serves as well.
  for (const list of lists) digest.update(await readFile(list).catch(() => ""));
  return digest.digest("hex");
}
