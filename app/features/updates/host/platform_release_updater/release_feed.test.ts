import assert from "node:assert/strict";
import { after, test } from "node:test";
import { startDownloadServer } from "../../../../../practice/services/download_server.ts";
import { asManifest, fetchRelease, packageNames, releaseInfo } from "./release_feed.ts";

const source = {
  downloads: "https://downloads.test",
  downloadPage: "https://page.test/",
  platform: "win32",
  appImage: false,
} as const;

const asset = (name: string, more = {}) => ({ name, sha256: "AB".repeat(32), size: 7, ...more });
const NAMES = packageNames("v1.2.3", "win32") ?? [];
const INSTALLER = "ZORV-Installer-v1.2.3.exe";
const feed = (more = {}) => ({
  schema_version: 1,
  version: "1.2.3",
  assets: NAMES.map((name) => asset(name)),
  ...more,
});

test("a sound feed leads to the packages in the release's own folder", () => {
  const release = releaseInfo(feed(), source);
  assert.deepEqual(release.selected, {
    name: INSTALLER,
    size: 7,
    digest: `sha256:${"ab".repeat(32)}`,
    browser_download_url: `https://downloads.test/zorv-v1.2.3/${INSTALLER}`,
  });
  const { package_version, release_url, manual_zip_download_url } = asManifest(release);
  assert.deepEqual([package_version, release_url], ["1.2.3", "https://page.test/"]);
  assert.match(manual_zip_download_url, /ZORV-Portable-v1\.2\.3-win-x64\.zip$/);

  const linux = feed({ assets: packageNames("v1.2.3", "linux")?.map((name) => asset(name)) });
  const selected = (appImage: boolean) =>
    releaseInfo(linux, { ...source, platform: "linux", appImage }).selected.name;
  assert.match(selected(false), /\.tar\.gz$/);
  assert.match(selected(true), /\.AppImage$/);
});

test("a feed that is not sound in every part is refused whole", () => {
  const NO_RELEASE = "The ZORV update feed did not return a valid stable release.";
  const ONE = `Release must contain exactly one ${INSTALLER}.`;
  const INVALID = `Invalid update digest or size for ${INSTALLER}.`;
  const withInstaller = (...installers: object[]) =>
    feed({ assets: [...installers, asset(NAMES[1] as string)] });
  const cases: [unknown, string][] = [
    [null, NO_RELEASE],
    [feed({ schema_version: "1" }), NO_RELEASE],
    ...["1.2", "v1.2.3", "1.02.3", "1.2.3-beta.1", "1.2.3.4", "1.2.3\n"].map((version): [unknown, string] => [
      feed({ version }),
      NO_RELEASE,
    ]),
    [feed({ assets: {} }), NO_RELEASE],
    [withInstaller(asset(INSTALLER.toLowerCase())), ONE],
    [withInstaller(asset(INSTALLER), asset(INSTALLER)), ONE],
    ...[{ sha256: "a".repeat(63) }, { size: 0 }, { size: 2 ** 31 + 1 }, { size: 1.5 }, { size: "7" }].map(
      (more): [unknown, string] => [withInstaller(asset(INSTALLER, more)), INVALID],
    ),
    // Whichever of the two is selected.
    [feed({ assets: [asset(INSTALLER)] }), `Release must contain exactly one ${NAMES[1]}.`],
  ];
  for (const [given, message] of cases) {
    assert.throws(() => releaseInfo(given, source), { message }, JSON.stringify(given));
  }
  const mac = () => releaseInfo(feed(), { ...source, platform: "darwin" });
  assert.throws(mac, { message: "This platform has no ZORV release package." });
});

test("the feed comes from the download server itself, or not at all", async () => {
  const server = await startDownloadServer(new Map());
  after(server.stop);
  await server.release("1.2.3");
  const ask = () => fetchRelease({ ...source, downloads: server.address });
  assert.equal((await ask()).version, "1.2.3");
  for (const status of [404, 503]) {
    server.answers.set("latest.json", status);
    await assert.rejects(ask, { message: `ZORV update feed request failed (${status}).` });
  }
  server.answers.set("latest.json", 302);
  await assert.rejects(ask);
});
