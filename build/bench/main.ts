/** Takes the figures that players feel: all of them, or those in the files whose names have one of these words. */

import { readdir } from "node:fs/promises";
import { messageOf } from "../../app/shared/errors.ts";
import { endAll } from "./application.ts";
import { type Figures, lineOf } from "./figure.ts";

const words = process.argv.slice(2);
const names = (await readdir(new URL("figures", import.meta.url))).map((file) => file.replace(/\.ts$/, ""));
const chosen = names.filter((name) => !words.length || words.some((word) => name.includes(word)));
if (!chosen.length) {
  process.stderr.write(`No figures have that name. There are: ${names.join(", ")}\n`);
  process.exitCode = 1;
}

// Whoever has seen enough leaves nothing running.
for (const signal of ["SIGINT", "SIGTERM"] as const) {
  process.once(signal, () => endAll().finally(() => process.exit(1)));
}

for (const name of chosen) {
  try {
    const { figures }: { figures(): Figures } = await import(`./figures/${name}.ts`);
    for await (const figure of figures()) process.stdout.write(`${lineOf(figure)}\n`);
  } catch (error) {
    process.stderr.write(`${name} can't be taken: ${messageOf(error)}\n\n`);
    process.exitCode = 1;
  } finally {
    await endAll();
  }
}
