import assert from "node:assert/strict";
import { execFileSync } from "node:child_process";
import { once } from "node:events";
import { readFileSync, writeFileSync } from "node:fs";
import { createServer } from "node:https";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import { after, test } from "node:test";
import { notOnWindows } from "../../../test/not_on_windows.ts";
import { temporaryFolder } from "../../../test/temporary_folder.ts";
import { codeOf } from "../../shared/errors.ts";
import { powershell } from "./commands.ts";
import { thisMachine } from "./machine.ts";
import { trustingAsWindows } from "./windows_trust.ts";

const folder = temporaryFolder();

function certify(name: string, ...more: string[]): { key: string; cert: string } {
  const [key, cert] = [join(folder, `${name}.key`), join(folder, `${name}.pem`)];
  const args = [
    "-x509",
    "-newkey",
    "ed25519",
    "-nodes",
    "-keyout",
    key,
    "-out",
    cert,
    "-subj",
    `/CN=${name}`,
  ];
  execFileSync("openssl", ["req", ...args, ...more], { stdio: "ignore" });
  return { key, cert };
}

test("a service whose signer only Windows knows is reached there", {
  skip: notOnWindows.scripts,
}, async () => {
  const scanner = certify("scanner");
  const signed = ["-CA", scanner.cert, "-CAkey", scanner.key, "-addext", "subjectAltName=IP:127.0.0.1"];
  const { key, cert } = certify("service", ...signed);
  const files = { key: readFileSync(key), cert: readFileSync(cert) };
  const service = createServer(files, (_request, response) => response.end("Here"));
  await once(service.listen(0, "127.0.0.1"), "listening");
  after(() => service.close().closeAllConnections());
  const address = `https://127.0.0.1:${(service.address() as AddressInfo).port}`;

  const machine = { ...thisMachine(), env: { PATH: `${folder}:/bin:/usr/bin` } };
  // Here the whole Windows path is the name of a program on the search path.
  const program = join(folder, powershell("", machine).file);
  const ask = (platform: NodeJS.Platform) =>
    trustingAsWindows(async () => (await fetch(address)).text(), { ...machine, platform });
  const isRefused = ({ cause }: Error) => codeOf(cause) === "UNABLE_TO_VERIFY_LEAF_SIGNATURE";

  writeFileSync(program, "#!/bin/sh\nexit 1", { mode: 0o755 });
  await assert.rejects(ask("win32"), isRefused);
  writeFileSync(program, `#!/bin/sh\nprintf 'damaged|%s' "$(grep -v CERTIFICATE '${scanner.cert}')"`);
  await assert.rejects(ask("linux"), isRefused);
  assert.equal(await ask("win32"), "Here");
});
