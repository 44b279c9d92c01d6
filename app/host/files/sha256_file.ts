import { createHash } from "node:crypto";
import { createReadStream } from "node:fs";
import { pipeline } from "node:stream/promises";
import { onceFree } from "./held_files.ts";

/** Of a file that may be too large for the memory. */
export const sha256File = (path: string): Promise<string> =>
  onceFree(path, async () => {
    const digest = createHash("sha256");
    await pipeline(createReadStream(path), digest);
    return digest.digest("hex");
  });
