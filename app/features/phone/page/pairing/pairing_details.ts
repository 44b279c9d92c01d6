/** What a phone has to know to find this computer and to be let in. */

import type { MobileGatewayInfo } from "../../shared/mobile_gateway.ts";

const DEFAULT_PORT = 49775;

/** What the phone's app reads in the QR code. */
interface LanPairingPayload {
  v: 1;
  name: string;
  /** The one that the user has chosen goes first; the phone may try the others. */
  hosts: string[];
  port: number;
  code: string;
}

type Known = Pick<MobileGatewayInfo, "computerName" | "lanAddresses" | "port" | "pairingCode">;

export function buildMobilePairingPayload(
  { computerName, lanAddresses, port, pairingCode }: Known,
  chosen: string,
): LanPairingPayload {
  return {
    v: 1,
    name: computerName || "ZORV PC",
    hosts: lanAddresses.toSorted((one, other) => Number(other === chosen) - Number(one === chosen)),
    port: port || DEFAULT_PORT,
    code: pairingCode,
  };
}

export const onlineLine = ({
  port,
  pairingCode,
  lanAddresses,
}: Known): [text: string, kind: "ok" | "warning"] =>
  lanAddresses.length
    ? [`Gateway online on port ${port}. Scan the QR in Brassfern Mobile (code ${pairingCode}).`, "ok"]
    : [`Gateway online on port ${port}. Connect this PC to your network: then the QR comes.`, "warning"];

/** For those who type it in. */
export function formatMobileGatewayDetails(payload: LanPairingPayload): string {
  const { name, hosts, port, code } = payload;
  const [first, ...others] = hosts;
  return [
    "Brassfern Mobile Gateway pairing",
    `PC name: ${name}`,
    `PC address: ${first ?? "(no LAN IPv4 detected — check Wi‑Fi)"}`,
    ...(others.length ? [`Other LAN IPs: ${others.join(", ")}`] : []),
    `Gateway port: ${port}`,
    `Pairing code: ${code || "------"}`,
    "Easiest: open Brassfern Mobile → More → Connection Settings → Scan QR to pair.",
    "Manual: enter address, port, and pairing code, then Save → Connect / Test.",
    `Phone and PC must be on the same Wi‑Fi. Allow Windows Firewall for ZORV on port ${port} if prompted.`,
    "Keep Borderlands 4 running with the ZORV SDK mod so live actions can reach the game.",
    `QR payload: ${JSON.stringify(payload)}`,
  ].join("\n");
}
