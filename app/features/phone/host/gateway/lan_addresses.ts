import { createSocket } from "node:dgram";
import { once } from "node:events";
import { hostname, networkInterfaces } from "node:os";
import { sharedRun } from "../../../../shared/shared_run.ts";

/** Some address on the web: nobody has it. */
const OUTSIDE = "203.0.113.1";

/** By which this computer reaches the web; empty where it does not. Strangers may ask a thousand times at once. */
const outwardAddress = sharedRun(async (): Promise<string> => {
  // It sends nothing: the system only looks for the way.
  const socket = createSocket("udp4");
  try {
    socket.connect(9, OUTSIDE);
    await once(socket, "connect");
    return socket.address().address;
  } catch {
    return "";
  } finally {
    socket.close();
  }
});

/**
 * By which the phones of the same network find this computer. Virtual machines and games bring networks of their own, in
 * which there is no phone: the home's goes first.
 */
export async function addressesForPhones(): Promise<string[]> {
  const addresses = listLanAddresses();
  const home = addresses.length > 1 ? await outwardAddress() : "";
  return addresses.sort((one, other) => Number(other === home) - Number(one === home));
}

/** In the system's order. */
export function listLanAddresses(interfaces = networkInterfaces()): string[] {
  const addresses = Object.values(interfaces).flatMap((addresses = []) => addresses);
  const ours = addresses.filter(({ family, internal }) => family === "IPv4" && !internal);
  return [...new Set(ours.map(({ address }) => address))];
}

export function computerName(): string {
  try {
    return hostname().trim();
  } catch {
    return "";
  }
}
