/**
 * Gives a Windows program our name and icon, which Windows shows of it, as when it asks whether that may use the network.
 * A script of its own: what it imports would have TypeScript take all of the build for a browser's.
 */

import { readFileSync, writeFileSync } from "node:fs";
import { Data, NtExecutable, NtExecutableResource, Resource } from "resedit";

const [program, icon] = process.argv.slice(2);
const executable = NtExecutable.from(readFileSync(program), { ignoreCert: true });
const resources = NtExecutableResource.from(executable);
const { entries } = resources;

const icons = Data.IconFile.from(readFileSync(icon)).icons.map(({ data }) => data);
for (const { id, lang } of Resource.IconGroupEntry.fromEntries(entries)) {
  Resource.IconGroupEntry.replaceIconsForResource(entries, id, lang, icons);
}
for (const version of Resource.VersionInfo.fromEntries(entries)) {
  for (const language of version.getAllLanguagesForStringValues()) {
    version.setStringValues(language, { FileDescription: "Brassfern", ProductName: "Brassfern" });
  }
  version.outputToResourceEntries(entries);
}
resources.outputResource(executable);
writeFileSync(program, Buffer.from(executable.generate()));
