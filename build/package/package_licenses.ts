/** The licenses of what a package has besides all that was built. Most of it comes from Debian, with its texts. */

import { existsSync, realpathSync } from "node:fs";
import { basename, join } from "node:path";
import { licenseText, packageWork, type Work } from "../licenses.ts";
import { nodeLicense, type PackagePlatform } from "../npm_packages.ts";

interface Contents {
  platform: PackagePlatform;
  /** Node.js' version. */
  node: string;
  /** The package with the keyring's native part. */
  keyring: string;
  /** The publisher's own one. */
  python?: string | undefined;
}

/** Whoever puts in the game's own cards has other type faces, which are the game's. */
const CARD_FONTS = "app/resources/native_card_ui/uiresources/_shared/fonts/LICENSE.txt";

/** Debian's packages name the texts here in place of repeating them. */
const COMMON = "/usr/share/common-licenses";

const debianWork = (name: string, from: string): Work => [name, `/usr/share/doc/${from}/copyright`];

const publishersPython = (python: string): Work => ["Python", join(python, "LICENSE.txt")];

const debianPython = (): Work[] => [
  debianWork("Python", `${basename(realpathSync("/usr/bin/python3"))}-minimal`),
  debianWork("PyYAML", "python3-yaml"),
];

const platformWorks: Record<PackagePlatform, (contents: Contents) => Work[]> = {
  linux: ({ python }) => [
    ...(python ? [publishersPython(python)] : debianPython()),
    debianWork("The GNU C Library, with which the single file begins", "libc6"),
  ],
  win32: ({ python }) => [
    debianWork("NSIS, which the installer was made with", "nsis"),
    ...(python ? [publishersPython(python)] : []),
  ],
};

export function packageLicenses(contents: Contents): string {
  const text = licenseText([
    [`Node.js ${contents.node}`, nodeLicense(contents.node)],
    packageWork(join("node_modules", contents.keyring)),
    ...(existsSync(CARD_FONTS) ? [["The type face of item cards", CARD_FONTS] as const] : []),
    ["Quillarn", "app/resources/sdkmods/Quillarn/LICENSE"],
    ["The SDK manager", `${COMMON}/LGPL-3`, `${COMMON}/GPL-3`],
    ...platformWorks[contents.platform](contents),
  ]);
  const named = new Set(
    [...text.matchAll(/\/usr\/share\/common-licenses\/([\w.-]*\w)/g)].map(([, name]) => name),
  );
  return text + licenseText([...named].map((name) => [`${name}`, `${COMMON}/${name}`]));
}
