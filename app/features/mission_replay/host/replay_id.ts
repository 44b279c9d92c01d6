import { randomUUID } from "node:crypto";

/** Names runs and bookmarks, and their files. */
export const newReplayId = (): string => randomUUID().replaceAll("-", "");

export const isReplayId = (value: unknown): value is string =>
  typeof value === "string" && /^[0-9a-f]{32}$/.test(value);
