import type { Readable } from "node:stream";

export const MAX_OUTPUT_BYTES = 8 * 1024 * 1024;

/** Reads a stream to its end; gives the last part of what it has said so far. */
export function lastOutput(stream: Readable): () => string {
  let older: Buffer[] = [];
  let recent: Buffer[] = [];
  let recentBytes = 0;
  stream.on("data", (chunk: Buffer) => {
    recent.push(chunk);
    recentBytes += chunk.length;
    if (recentBytes < MAX_OUTPUT_BYTES) return;
    older = recent;
    recent = [];
    recentBytes = 0;
  });
  return () =>
    Buffer.concat([...older, ...recent])
      .subarray(-MAX_OUTPUT_BYTES)
      .toString()
      .trim();
}

const NEWLINE = 10;

/** Puts lines together from chunks, which may end within a character. Empty ones are left out. */
export function createLineReader(onLine: (line: string) => void, onOverflow: () => void, maxBytes: number) {
  let partial: Buffer[] = [];
  let partialBytes = 0;
  return (chunk: Buffer): void => {
    let start = 0;
    for (let end = chunk.indexOf(NEWLINE); end >= 0; end = chunk.indexOf(NEWLINE, start)) {
      const line = Buffer.concat([...partial, chunk.subarray(start, end)])
        .toString()
        .trim();
      partial = [];
      partialBytes = 0;
      start = end + 1;
      if (line) onLine(line);
    }
    partial.push(chunk.subarray(start));
    partialBytes += chunk.length - start;
    if (partialBytes > maxBytes) onOverflow();
  };
}
