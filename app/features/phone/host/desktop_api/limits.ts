/** The largest part of a reply or an upload that travels in one message. */
export const PART_BYTES = 1024 * 1024;

/** The largest result, reply or upload as a whole. */
export const LARGEST_BYTES = 128 * 1024 * 1024;

/** Phones make their own ids: a phone's, a call's, an upload's. */
export const isPhoneId = (id: unknown): id is string =>
  typeof id === "string" && /^[0-9a-f-]{16,64}$/.test(id);

/** A SHA-256, as phones write it. */
export const isDigest = (value: unknown): value is string =>
  typeof value === "string" && /^[0-9a-f]{64}$/.test(value);
