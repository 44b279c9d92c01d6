interface PictureSize {
  width: number;
  height: number;
}

/** Of a PNG file that is surely one. */
export const pngSize = (file: Buffer): PictureSize => ({
  width: file.readUInt32BE(16),
  height: file.readUInt32BE(20),
});

/** How each form begins, with "." for any sign, and where it says how large its picture is. */
const FORMS: readonly [start: RegExp, size: (file: Buffer) => PictureSize | undefined][] = [
  [/^\x89PNG\r\n.\n....IHDR/s, pngSize],
  [/^\xff\xd8\xff/, jpegSize],
  [/^GIF8[79]a/, (file) => ({ width: file.readUInt16LE(6), height: file.readUInt16LE(8) })],
  [
    /^RIFF....WEBPVP8X/s,
    (file) => ({ width: file.readUIntLE(24, 3) + 1, height: file.readUIntLE(27, 3) + 1 }),
  ],
  [/^RIFF....WEBPVP8L/s, webpLosslessSize],
  [
    /^RIFF....WEBPVP8 /s,
    (file) => ({ width: file.readUInt16LE(26) & 0x3fff, height: file.readUInt16LE(28) & 0x3fff }),
  ],
];

/** The size of a file's picture in pixels, as its header says. Nothing for a file of another form. */
export function pictureSize(file: Buffer): PictureSize | undefined {
  const start = file.toString("latin1", 0, 16);
  try {
    return FORMS.find(([form]) => form.test(start))?.[1](file);
  } catch {
    // It ends within its header.
    return undefined;
  }
}

function webpLosslessSize(file: Buffer): PictureSize {
  const bits = file.readUInt32LE(21);
  return { width: (bits & 0x3fff) + 1, height: ((bits >>> 14) & 0x3fff) + 1 };
}

/** Of its many parts, one that begins a frame says it. */
function jpegSize(file: Buffer): PictureSize {
  let at = 2;
  for (;;) {
    const mark = file.readUInt8(at + 1);
    const isFrame = mark >= 0xc0 && mark <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(mark);
    if (isFrame) return { width: file.readUInt16BE(at + 7), height: file.readUInt16BE(at + 5) };
    // Signs that only fill the room before a part are one byte long.
    at += mark === 0xff ? 1 : 2 + file.readUInt16BE(at + 2);
  }
}
