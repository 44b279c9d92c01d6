/** How D-Bus writes values: a signature tells their types, and each type begins at a multiple of its own size. */

interface FixedType {
  size: 1 | 2 | 4 | 8;
  write(bytes: Buffer, value: never): void;
  read(bytes: Buffer, at: number): unknown;
}

const FIXED: Readonly<Record<string, FixedType>> = {
  y: { size: 1, write: (bytes, value) => bytes.writeUInt8(value), read: (bytes, at) => bytes.readUInt8(at) },
  b: {
    size: 4,
    write: (bytes, value) => bytes.writeUInt32LE(Number(value)),
    read: (bytes, at) => bytes.readUInt32LE(at) === 1,
  },
  n: {
    size: 2,
    write: (bytes, value) => bytes.writeInt16LE(value),
    read: (bytes, at) => bytes.readInt16LE(at),
  },
  q: {
    size: 2,
    write: (bytes, value) => bytes.writeUInt16LE(value),
    read: (bytes, at) => bytes.readUInt16LE(at),
  },
  i: {
    size: 4,
    write: (bytes, value) => bytes.writeInt32LE(value),
    read: (bytes, at) => bytes.readInt32LE(at),
  },
  u: {
    size: 4,
    write: (bytes, value) => bytes.writeUInt32LE(value),
    read: (bytes, at) => bytes.readUInt32LE(at),
  },
  h: {
    size: 4,
    write: (bytes, value) => bytes.writeUInt32LE(value),
    read: (bytes, at) => bytes.readUInt32LE(at),
  },
  x: {
    size: 8,
    write: (bytes, value) => bytes.writeBigInt64LE(value),
    read: (bytes, at) => bytes.readBigInt64LE(at),
  },
  t: {
    size: 8,
    write: (bytes, value) => bytes.writeBigUInt64LE(value),
    read: (bytes, at) => bytes.readBigUInt64LE(at),
  },
  d: {
    size: 8,
    write: (bytes, value) => bytes.writeDoubleLE(value),
    read: (bytes, at) => bytes.readDoubleLE(at),
  },
};

const startOf = (type: string): number =>
  FIXED[type]?.size ?? { g: 1, v: 1, "(": 8, "{": 8 }[type.charAt(0)] ?? 4;

const CLOSING: Readonly<Record<string, string>> = { "(": ")", "{": "}" };

function endOfType(signature: string, at: number): number {
  const kind = signature.charAt(at);
  if (kind === "a") return endOfType(signature, at + 1);
  if (!CLOSING[kind]) return at + 1;
  let end = at + 1;
  while (end < signature.length && signature[end] !== CLOSING[kind]) end = endOfType(signature, end);
  return end + 1;
}

function typesIn(signature: string): string[] {
  const types: string[] = [];
  for (let at = 0; at < signature.length; ) {
    const end = endOfType(signature, at);
    types.push(signature.slice(at, end));
    at = end;
  }
  return types;
}

/** A value that brings its type along. Read back, it is the value alone. */
export type Variant = readonly [signature: string, value: unknown];

/** Records are dictionaries, and lists are arrays or structures. */
export function encode(signature: string, values: readonly unknown[]): Buffer {
  const parts: Buffer[] = [];
  let length = 0;
  const add = (bytes: Buffer): void => {
    parts.push(bytes);
    length += bytes.length;
  };
  const align = (size: number): void => add(Buffer.alloc(-length & (size - 1)));
  const writeAll = (types: string, items: readonly unknown[]): void => {
    for (const [index, type] of typesIn(types).entries()) write(type, items[index]);
  };

  function write(type: string, value: unknown): void {
    align(startOf(type));
    const fixed = FIXED[type];
    if (fixed) {
      const bytes = Buffer.alloc(fixed.size);
      fixed.write(bytes, value as never);
      add(bytes);
    } else if ("sog".includes(type)) {
      const text = Buffer.from(`${value}\0`);
      write(type === "g" ? "y" : "u", text.length - 1);
      add(text);
    } else if (type === "v") {
      const [inner, content] = value as Variant;
      write("g", inner);
      write(inner, content);
    } else if (type.startsWith("a")) {
      writeArray(type.slice(1), value as object);
    } else {
      writeAll(type.slice(1, -1), value as unknown[]);
    }
  }

  function writeArray(type: string, items: object): void {
    const size = Buffer.alloc(4);
    add(size);
    align(startOf(type));
    const start = length;
    for (const item of Array.isArray(items) ? items : Object.entries(items)) write(type, item);
    size.writeUInt32LE(length - start);
  }

  writeAll(signature, values);
  return Buffer.concat(parts);
}

export function decode(signature: string, bytes: Buffer): unknown[] {
  let at = 0;
  const take = (size: number): number => {
    at += size;
    return at - size;
  };
  const align = (size: number): void => {
    at += -at & (size - 1);
  };
  const readAll = (types: string): unknown[] => typesIn(types).map(read);

  function read(type: string): unknown {
    align(startOf(type));
    const fixed = FIXED[type];
    if (fixed) return fixed.read(bytes, take(fixed.size));
    if ("sog".includes(type)) {
      const length = read(type === "g" ? "y" : "u") as number;
      const start = take(length + 1);
      return bytes.toString("utf8", start, start + length);
    }
    if (type === "v") return read(read("g") as string);
    return type.startsWith("a") ? readArray(type.slice(1)) : readAll(type.slice(1, -1));
  }

  function readArray(type: string): unknown {
    const size = read("u") as number;
    align(startOf(type));
    const end = at + size;
    const items: unknown[] = [];
    while (at < end) items.push(read(type));
    return type.startsWith("{") ? Object.fromEntries(items as [string, unknown][]) : items;
  }

  return readAll(signature);
}
