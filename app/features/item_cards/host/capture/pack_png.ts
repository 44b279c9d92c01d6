import { buffer } from "node:stream/consumers";
import { pipeline } from "node:stream/promises";
import { createDeflate, createInflate } from "node:zlib";
import { crc32 } from "../../../../shared/crc32.ts";

const HEAD_BYTES = 8;

/** The same picture in a smaller file. Whoever waits for it keeps nothing else waiting. */
export async function packPng(file: Buffer): Promise<Buffer> {
  const pixels: Buffer[] = [];
  let start = 0;
  let end = 0;
  // Each part has its length, its kind, its contents and their checksum. Those with the pixels follow one another.
  for (let at = HEAD_BYTES; at < file.length; ) {
    const next = at + 12 + file.readUInt32BE(at);
    if (file.toString("latin1", at + 4, at + 8) === "IDAT") {
      pixels.push(file.subarray(at + 8, next - 4));
      start ||= at;
      end = next;
    }
    at = next;
  }
  // Unpacked, a picture takes some megabytes, and is never whole here.
  const packed = await pipeline(pixels, createInflate(), createDeflate(), buffer);
  const part = Buffer.alloc(packed.length + 12);
  part.writeUInt32BE(packed.length);
  part.write("IDAT", 4);
  packed.copy(part, 8);
  part.writeUInt32BE(crc32(part.subarray(4, -4)), part.length - 4);
  return Buffer.concat([file.subarray(0, start), part, file.subarray(end)]);
}
