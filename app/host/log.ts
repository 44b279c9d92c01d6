import { LOG_TAG } from "./launch/product_identity.ts";

/** Standard output belongs to the command-line modes; whatever else is to be said goes to standard error. */
export const log = (text: string, tag = LOG_TAG): void => {
  process.stderr.write(`${tag} ${text}\n`);
};

/** What a command-line mode answers. */
export const printJson = (value: unknown, indent?: number): void => {
  process.stdout.write(`${JSON.stringify(value, null, indent)}\n`);
};
