import { setFlagsFromString } from "node:v8";

/**
 * The host runs for hours beside a game that needs the memory. Node.js lets its space for new objects grow with the
 * first pictures of cards, and keeps it: this takes a quarter off what the host holds then.
 */
export const keepMemoryModest = (): void => setFlagsFromString("--semi-space-growth-factor=1");
