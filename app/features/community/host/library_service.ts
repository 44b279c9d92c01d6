/** Where the library is, and from where its pictures come. */

import type { PrivateOrigins } from "../../../desktop/private_origins.ts";

/** Where the page finds the pictures of a service on this computer. */
const OWN_PICTURES = "https://community.zorv.localhost";

const TIME_LIMIT_MS = 30_000;

const isOnThisComputer = ({ protocol, hostname }: URL): boolean =>
  protocol === "http:" && ["127.0.0.1", "localhost"].includes(hostname);

/** Keys are sent there, so nobody may listen on the way. */
export function libraryOrigin(address: string): string {
  const url = URL.canParse(address) ? new URL(address) : undefined;
  if (url?.protocol === "https:" || (url && isOnThisComputer(url))) return url.origin;
  throw new Error("Community folders require HTTPS.");
}

export interface LibraryPictures {
  /** The origin from which the page takes them. */
  origin: string;
  /** What our window answers by itself for that. */
  privateOrigins: PrivateOrigins;
}

/**
 * The page takes pictures over https alone, and the browser lets it reach no address of this computer. A service that
 * is tried out here has no other, so our window hands its pictures on.
 */
export function libraryPictures(address: string): LibraryPictures {
  const url = URL.canParse(address) ? new URL(address) : undefined;
  if (!url || !isOnThisComputer(url)) return { origin: url?.origin ?? address, privateOrigins: {} };
  return {
    origin: OWN_PICTURES,
    privateOrigins: {
      async [OWN_PICTURES]({ pathname }) {
        const signal = AbortSignal.timeout(TIME_LIMIT_MS);
        const { status, headers, body } = await fetch(`${url.origin}${pathname}`, {
          redirect: "error",
          signal,
        });
        return {
          status,
          headers: { "Content-Type": headers.get("Content-Type") ?? "" },
          body: new Uint8Array(await new Response(body).arrayBuffer()),
        };
      },
    },
  };
}
