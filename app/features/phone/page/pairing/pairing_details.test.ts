import assert from "node:assert/strict";
import { test } from "node:test";
import { buildMobilePairingPayload, formatMobileGatewayDetails, onlineLine } from "./pairing_details.ts";

const info = {
  computerName: "Zoë's PC",
  lanAddresses: ["10.0.0.2", "192.168.1.20", "172.16.0.1"],
  port: 27877,
  pairingCode: "482913",
};

test("the phone tries the chosen address first", () => {
  const payload = buildMobilePairingPayload(info, "192.168.1.20");
  assert.equal(
    JSON.stringify(payload),
    '{"v":1,"name":"Zoë\'s PC","hosts":["192.168.1.20","10.0.0.2","172.16.0.1"],"port":27877,"code":"482913"}',
  );
  assert.deepEqual(buildMobilePairingPayload(info, "gone").hosts, info.lanAddresses);
  assert.equal(buildMobilePairingPayload({ ...info, computerName: "" }, "").name, "ZORV PC");
});

test("the details name what there is, and say what is missing", () => {
  const details = formatMobileGatewayDetails(buildMobilePairingPayload(info, "192.168.1.20"));
  assert.match(details, /^PC address: 192\.168\.1\.20\nOther LAN IPs: 10\.0\.0\.2, 172\.16\.0\.1$/m);
  assert.match(details, /^Pairing code: 482913$/m);
  const alone = { ...info, lanAddresses: [], pairingCode: "" };
  const missing = formatMobileGatewayDetails(buildMobilePairingPayload(alone, ""));
  assert.match(
    missing,
    /^PC address: \(no LAN IPv4 detected — check Wi‑Fi\)\nGateway port: 27877\nPairing code: ------$/m,
  );
});

test("nobody is told to scan a QR code that is not there", () => {
  const cases: [addresses: string[], told: RegExp, kind: string][] = [
    [info.lanAddresses, /Scan the QR/, "ok"],
    [[], /Connect this PC to your network/, "warning"],
  ];
  for (const [lanAddresses, told, kind] of cases) {
    const [text, shown] = onlineLine({ ...info, lanAddresses });
    assert.match(text, told);
    assert.equal(shown, kind);
  }
});
