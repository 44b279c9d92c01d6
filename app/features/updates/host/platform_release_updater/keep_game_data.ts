/** The single file for Linux runs it with the folder that it has just unpacked, before it removes those beside it. */

import { dirname } from "node:path";
import { byAge, folderEntries } from "../../../../host/files/entries.ts";
import { keepGameData } from "./package_files.ts";

const [, , unpacked = ""] = process.argv;
const entries = await folderEntries(dirname(unpacked));
const others = entries.filter(({ path, stats }) => stats.isDirectory() && path !== unpacked);
// The newest last: what is in several of them is as it was there.
for (const { path } of others.sort(byAge).reverse()) await keepGameData(path, unpacked);
