import { inflateRawSync } from "node:zlib";

const END_OF_LIST = Buffer.from("PK\x05\x06", "latin1");
const DEFLATED = 8;

/** The files of a ZIP archive, by their paths in it. Only for archives that are known by their digest. */
export function readZip(archive: Buffer): Map<string, Buffer> {
  const files = new Map<string, Buffer>();
  const end = archive.lastIndexOf(END_OF_LIST);
  if (end < 0) throw new Error("This is no ZIP archive.");
  let at = archive.readUInt32LE(end + 16);
  for (let left = archive.readUInt16LE(end + 10); left > 0; left--) {
    const method = archive.readUInt16LE(at + 10);
    const size = archive.readUInt32LE(at + 20);
    const nameEnd = at + 46 + archive.readUInt16LE(at + 28);
    const name = archive.toString("utf8", at + 46, nameEnd);
    // The file's own head may have other sizes than the list.
    const head = archive.readUInt32LE(at + 42);
    const start = head + 30 + archive.readUInt16LE(head + 26) + archive.readUInt16LE(head + 28);
    const packed = archive.subarray(start, start + size);
    if (!name.endsWith("/")) files.set(name, method === DEFLATED ? inflateRawSync(packed) : packed);
    at = nameEnd + archive.readUInt16LE(at + 30) + archive.readUInt16LE(at + 32);
  }
  return files;
}
