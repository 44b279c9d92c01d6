import { createHash } from "node:crypto";
import { mkdir, mkdtemp, open, rm } from "node:fs/promises";
import { join } from "node:path";
import { inPlainWords } from "../../../../host/files/write_whole.ts";
import { hearService, OutOfTime } from "../../../../host/services/ask_service.ts";
import type { ReleaseAsset, UpdateProgress } from "../../shared/release.ts";

const TIME_LIMIT_MS = 30 * 60_000;
/** A server that has fallen silent would keep the player waiting for all of that. */
const SILENCE_MS = 60_000;

interface DownloadOptions {
  onProgress?(progress: UpdateProgress): void;
  silenceMs?: number;
}

/**
 * Downloads the file into a new folder within this one, and gives its path. It is there only once it has proved to be
 * the very file that the feed has declared; until then, and after a failure, nothing of it is left.
 */
export async function downloadVerified(
  { name, size, digest, browser_download_url: address }: ReleaseAsset,
  folder: string,
  { onProgress, silenceMs = SILENCE_MS }: DownloadOptions = {},
): Promise<string> {
  await mkdir(folder, { recursive: true });
  const staging = await mkdtemp(join(folder, "download-"));
  const path = join(staging, name);
  const silence = new AbortController();
  const timer = setTimeout(() => {
    silence.abort(new OutOfTime(`${new URL(address).host} has stopped sending. Try again later.`));
  }, silenceMs);
  try {
    await hearService(
      address,
      { redirect: "error", withinMs: TIME_LIMIT_MS, stop: silence.signal },
      async (reply, parts) => {
        if (!reply.ok || !reply.body) {
          await reply.body?.cancel();
          throw new Error(`Update download failed (${reply.status}).`);
        }
        const file = await open(path, "wx", 0o600);
        const hash = createHash("sha256");
        let transferred = 0;
        try {
          for await (const part of parts) {
            timer.refresh();
            transferred += part.length;
            if (transferred > size) throw new Error("Update exceeds the size declared in the feed.");
            hash.update(part);
            await file.writeFile(part);
            onProgress?.({ percent: (transferred * 100) / size, transferred, total: size });
          }
        } finally {
          await file.close();
        }
        if (transferred !== size || `sha256:${hash.digest("hex")}` !== digest) {
          throw new Error("Update SHA-256 or size verification failed.");
        }
      },
    );
    return path;
  } catch (error) {
    // What a virus scanner still holds goes with the next download.
    await rm(staging, { recursive: true, force: true, maxRetries: 5 }).catch(() => {});
    throw inPlainWords(error, path);
  } finally {
    clearTimeout(timer);
  }
}
