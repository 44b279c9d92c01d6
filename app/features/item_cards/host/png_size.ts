/** The size of a PNG file's picture in pixels, as its header says. */
export const pngSize = (file: Buffer) => ({ width: file.readUInt32BE(16), height: file.readUInt32BE(20) });
