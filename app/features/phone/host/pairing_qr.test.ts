import assert from "node:assert/strict";
import { createRequire } from "node:module";
import { test } from "node:test";
import qrcode from "qrcode";
import { cpuTime } from "../../../../test/cpu_time.ts";
import { pairingQrHandlers } from "./pairing_qr.ts";

const makeQr = (text: unknown) =>
  pairingQrHandlers.mobileGatewayMakeQr({ sender: { id: 1 } }, text as string);

/** The encoder's own reader of pictures. */
const { PNG } = createRequire(import.meta.resolve("qrcode"))("pngjs");

test("the picture shows the text's code, module by module", async () => {
  for (const text of ["Zoë", "https://example.org/?code=123456", "a long text ".repeat(30).trim()]) {
    const reply = await makeQr(`  ${text}\n`);
    assert.ok(reply.ok);
    const [kind, base64 = ""] = reply.dataUrl.split(",");
    assert.equal(kind, "data:image/png;base64");
    const { width, height, data } = PNG.sync.read(Buffer.from(base64, "base64"));
    assert.deepEqual([width, height], [280, 280]);

    const { modules } = qrcode.create(text, { errorCorrectionLevel: "M" });
    const across = modules.size + 2;
    const middle = (module: number) => Math.floor(((module + 0.5) * 280) / across);
    for (let row = 0; row < across; row++) {
      for (let column = 0; column < across; column++) {
        const quiet = [row, column].some((at) => at === 0 || at === across - 1);
        const dark = !quiet && modules.get(row - 1, column - 1);
        const color = data.readUInt32BE(4 * (280 * middle(row) + middle(column)));
        assert.equal(color, dark ? 0x0b1220ff : 0xffffffff, `${text}: ${row}, ${column}`);
      }
    }
  }
});

test("what no code can carry is answered with the reason", async () => {
  for (const nothing of ["", " \n", undefined, null, {}]) {
    assert.deepEqual(await makeQr(nothing), { ok: false, message: "Missing pairing payload." });
  }
  assert.ok((await makeQr("7".repeat(5596))).ok, "the longest");
  const time = await cpuTime(async () => {
    for (const tooLong of ["7".repeat(5597), "aB1234".repeat(300_000)]) {
      const reply = await makeQr(tooLong);
      assert.match(reply.ok ? "" : reply.message, /too big/);
    }
  });
  assert.ok(time < 5000, `${time} ms`);
});
