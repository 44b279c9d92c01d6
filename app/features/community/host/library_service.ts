import { isOnThisComputer } from "../../../shared/loopback.ts";

/** Keys are sent there, so nobody may listen on the way. */
export function libraryOrigin(address: string): string {
  const url = URL.canParse(address) ? new URL(address) : undefined;
  const isSafe = url?.protocol === "https:" || (url?.protocol === "http:" && isOnThisComputer(url));
  if (url && isSafe) return url.origin;
  throw new Error("Community folders require HTTPS.");
}
