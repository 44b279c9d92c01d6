/** Writes the two kinds of archives that go into the game's folder, always to the same bytes. */

import { createHash } from "node:crypto";
import { crc32 } from "../../app/shared/crc32.ts";

const MADE_IN_1980 = 33;

/** A ZIP archive whose files stand in it as they are. */
export function zipOf(files: Readonly<Record<string, string | Buffer>>): Buffer {
  const parts: Buffer[] = [];
  const list: Buffer[] = [];
  let at = 0;
  for (const [path, content] of Object.entries(files)) {
    const name = Buffer.from(path);
    const contents = Buffer.from(content);
    // Version, flags, method, time, date, checksum, twice the size, and the sizes of the name and of what follows it.
    const head = Buffer.alloc(26);
    head.writeUInt16LE(20, 0);
    head.writeUInt16LE(MADE_IN_1980, 8);
    head.writeUInt32LE(crc32(contents), 10);
    head.writeUInt32LE(contents.length, 14);
    head.writeUInt32LE(contents.length, 18);
    head.writeUInt16LE(name.length, 22);
    const place = Buffer.alloc(14);
    place.writeUInt32LE(at, 10);
    list.push(Buffer.from("PK\x01\x02\x14\0", "latin1"), head, place, name);
    const file = [Buffer.from("PK\x03\x04", "latin1"), head, name, contents];
    parts.push(...file);
    at += Buffer.concat(file).length;
  }
  const end = Buffer.alloc(22);
  end.write("PK\x05\x06", "latin1");
  const count = Object.keys(files).length;
  end.writeUInt16LE(count, 8);
  end.writeUInt16LE(count, 10);
  end.writeUInt32LE(Buffer.concat(list).length, 12);
  end.writeUInt32LE(at, 16);
  return Buffer.concat([...parts, ...list, end]);
}

/** An archive of the game's content: data, the list of what is in it, and where that list stands. */
export function pakOf(data: string, index: string): Buffer {
  const footer = Buffer.alloc(44);
  footer.writeUInt32LE(0x5a6f12e1, 0);
  footer.writeUInt32LE(3, 4);
  footer.writeBigUInt64LE(BigInt(Buffer.byteLength(data)), 8);
  footer.writeBigUInt64LE(BigInt(Buffer.byteLength(index)), 16);
  createHash("sha1").update(index).digest().copy(footer, 24);
  return Buffer.concat([Buffer.from(data), Buffer.from(index), footer]);
}
