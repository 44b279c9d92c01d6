/*
 * Starts an HTTP server on BRIDGE_HOST and returns its address with two ways to end connections:
 * cutting them while it keeps listening, or stopping it altogether.
 */
import { once } from "node:events";
import { createServer, type IncomingMessage, type RequestListener } from "node:http";
import type { AddressInfo } from "node:net";
import type { Duplex } from "node:stream";
import { BRIDGE_HOST } from "../../app/shared/bridge.ts";

type UpgradeListener = (request: IncomingMessage, socket: Duplex, head: Buffer) => void;

/** A service that only the programs of this computer reach. */
export async function startLoopbackServer(answer: RequestListener, upgrade?: UpgradeListener) {
  const server = createServer(answer);
  if (upgrade) server.on("upgrade", upgrade);
  // Port 0 makes the system pick a free port, so the address can be read once listening has begun.
  await once(server.listen(0, BRIDGE_HOST), "listening");
  return {
    address: `http://${BRIDGE_HOST}:${(server.address() as AddressInfo).port}`,
    /** Ends whatever it is still answering. */
    hangUp: () => server.closeAllConnections(),
    async stop(): Promise<void> {
      // Subscribed before closing, so the event can't be missed.
      const closed = once(server, "close");
      server.close();
      server.closeAllConnections();
      await closed;
    },
  };
}
