import { hostname, networkInterfaces } from "node:os";

/** By which the phones of the same network find this computer, in the system's order. */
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
