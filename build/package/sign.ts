/** Signs a program for Windows, which otherwise warns whoever opens it. */

import { execFileSync } from "node:child_process";
import { readFileSync } from "node:fs";
import { resolve } from "node:path";

/** Windows finds the signature by the fifth table that a program's head names. */
function isSigned(program: string): boolean {
  const bytes = readFileSync(program);
  const header = bytes.readUInt32LE(0x3c);
  return bytes.readUInt32LE(header + 0xac) > 0;
}

/** `signer` is the publisher's own: it gets the path of a program, and signs it where it lies. */
export function sign(program: string, signer: string): void {
  execFileSync(signer, [resolve(program)], { stdio: ["ignore", 2, 2] });
  if (!isSigned(program)) throw new Error(`${signer} has ended well, but left ${program} unsigned.`);
}
