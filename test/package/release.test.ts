import assert from "node:assert/strict";
import { mkdir, readFile, rm, writeFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import { test } from "node:test";
import { sha256 } from "../../app/shared/sha256.ts";
import { licenseText, packageWork } from "../../build/licenses.ts";
import { makePackages } from "../../build/package/make_packages.ts";
import { missingParts } from "../../build/package/publishers_part.ts";
import { sign } from "../../build/package/sign.ts";
import { temporaryFolder } from "../temporary_folder.ts";

const RESOURCES = "app/resources";
const ARCHIVE = `${RESOURCES}/oak2/oak2-sdk.zip`;
const PAK = `${RESOURCES}/afk_shift/pakchunk90-Windows_90_P.pak`;
const COMPANION = `${RESOURCES}/afk_shift/VuzurEvoravevar.sdkmod`;
const VERSIONS = `${RESOURCES}/releases/latest.json`;

/** The files of a publisher who has put in all that is his. */
async function completeRelease(): Promise<Map<string, string>> {
  const real = (await missingParts()).flatMap((part) => /^(\S+): the real file$/.exec(part)?.[1] ?? []);
  const files = new Map(real.map((file) => [file, JSON.stringify(`the real ${file}`)]));
  const digestOf = (file: string) => sha256(files.get(file) ?? "");
  const pages = (await readFile("publisher.json", "utf8")).replaceAll(".invalid", ".zorv.net");
  const publisher = {
    ...JSON.parse(pages),
    sdkArchiveSha256: await digestOf(ARCHIVE),
    competingDashboardSha256: "",
  };
  const dashboard = { sha256: await digestOf(PAK), companion_sha256: await digestOf(COMPANION) };
  const services = ["downloads", "failureReports", "relay", "communityLibrary", "codeSite", "rollSite"];
  const addresses = services.map((service) => [service, `https://${service.toLowerCase()}.zorv.net`]);
  const written: Record<string, object> = {
    "publisher.json": publisher,
    "services.json": Object.fromEntries(addresses),
    [`${RESOURCES}/afk_shift/manifest.json`]: dashboard,
    [VERSIONS]: { sdkmod_version: "1.0.0" },
  };
  for (const [file, content] of Object.entries(written)) files.set(file, JSON.stringify(content));
  return files;
}

test("a release of stand-ins is refused before anything is made, and one with all real files is not", async () => {
  await assert.rejects(makePackages([]), ({ message }: Error) => {
    for (const file of [
      "publisher.json: the addresses for homePage",
      "services.json",
      "sdkmod/Plovrin.sdkmod",
    ]) {
      assert.ok(message.includes(file), message);
    }
    return true;
  });

  const root = temporaryFolder();
  const files = await completeRelease();
  async function put(file: string, content: string | undefined): Promise<void> {
    await mkdir(dirname(join(root, file)), { recursive: true });
    await (content === undefined ? rm(join(root, file)) : writeFile(join(root, file), content));
  }
  for (const [file, content] of files) await put(file, content);
  assert.deepEqual(await missingParts(root), []);

  const mod = `${RESOURCES}/sdkmod/Plovrin.sdkmod`;
  const spawningMod = `${RESOURCES}/sdkmods/Quillarn/__init__.py`;
  const standIn = await readFile(spawningMod, "utf8");
  const cases: [file: string, change: (content: string) => string | undefined, missing: RegExp][] = [
    ["services.json", () => undefined, /^services.json: the addresses for downloads, .*rollSite$/],
    ["services.json", (text) => text.replace("https://relay", "http://relay"), /^services.json: .* relay$/],
    ["services.json", (text) => text.replace("relay.zorv.net", "localhost"), /^services.json: .* relay$/],
    [
      "services.json",
      (text) => text.replace("downloads.zorv.net", "$&/bl4"),
      /without a folder, .* downloads$/,
    ],
    ["publisher.json", (text) => text.replace("www.zorv.zorv.net/phone", "example.com"), / phonePage$/],
    ["publisher.json", (text) => text.replace("supportPage", "helpPage"), / supportPage$/],
    ["publisher.json", (text) => text.replace('"pak"', '"dashboard"'), /earlierGameFilesSha256, .* pak/],
    ["publisher.json", (text) => text.replace('"LICENSE":[]', '"LICENSE":["ABC"]'), /earlierQuillarnSha256/],
    [VERSIONS, (text) => text.replace("1.0.0", "pending"), /sdkmod_version/],
    [mod, () => undefined, /Plovrin.sdkmod: the real file$/],
    [mod, () => "", /Plovrin.sdkmod: the real file$/],
    [spawningMod, () => standIn, /__init__.py: the real file$/],
    [ARCHIVE, () => "newer", new RegExp(`sdkArchiveSha256, .*: ${await sha256("newer")}$`)],
    [PAK, () => "newer", /manifest.json: sha256, /],
  ];
  for (const [file, change, missing] of cases) {
    const content = files.get(file) ?? "";
    await put(file, change(content));
    const [found = "", ...others] = await missingParts(root);
    assert.match(found, missing);
    assert.deepEqual(others, []);
    await put(file, content);
  }

  const places = `${RESOURCES}/external_app/v22_parts_codes_fixed/resources/travelstations.json`;
  await put(places, files.get(places)?.slice(0, -1));
  await assert.rejects(missingParts(root), /travelstations.json can't be read/);
});

test("what comes without its license stops the build", async () => {
  const folder = temporaryFolder();
  await writeFile(join(folder, "package.json"), '{"name": "careless", "version": "1.2.3"}');
  assert.throws(() => licenseText([packageWork(folder)]), /The license of careless 1\.2\.3 is missing/);
  await writeFile(join(folder, "LICENCE.md"), "Do as you like.");
  assert.match(licenseText([packageWork(folder)]), /careless 1\.2\.3\n=+\n\nDo as you like\./);
});

test("a signer that leaves a program unsigned is found out", async () => {
  const folder = temporaryFolder();
  const program = join(folder, "Plovrin.exe");
  const head = Buffer.alloc(1024);
  head.writeUInt32LE(0x80, 0x3c);
  await writeFile(program, head);
  const signer = join(folder, "signer");
  const signsWith = (script: string) => writeFile(signer, `#!/bin/sh\n${script}\n`, { mode: 0o755 });
  await signsWith("exit 0");
  assert.throws(() => sign(program, signer), /left .* unsigned/);
  await signsWith(`printf x | dd of="$1" bs=1 seek=${0x80 + 0xac} conv=notrunc status=none`);
  sign(program, signer);
});
