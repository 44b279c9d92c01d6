/** Stands in for the program that opens the game's own saves: it turns over each byte, behind a head with the account. */

import { mkdirSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";

const PROGRAM = `
const { readFileSync } = require("node:fs");
const { command, steamid, ...given } = JSON.parse(readFileSync(0, "utf8"));
const head = Buffer.from("GAME" + steamid);
const turned = (bytes) => Buffer.from(bytes.map((byte) => ~byte));
const save = Buffer.from(given.sav_data ?? "", "base64");
let reply = { success: false, error: "Wrong account." };
if (command === "encrypt") {
  reply = { success: true, sav_data: Buffer.concat([head, turned(Buffer.from(given.yaml_content))]).toString("base64") };
} else if (head.equals(save.subarray(0, head.length))) {
  reply = { success: true, yaml_content: turned(save.subarray(head.length)).toString() };
}
process.stdout.write(JSON.stringify(reply));
`;

/** Puts it, or another one, into the application's resources, and gives its path. */
export function putInCodec(appResources: string, program = PROGRAM, ending = "js"): string {
  const codec = join(appResources, "external_app/v22_parts_codes_fixed", `tarv_editor_blcrypt.${ending}`);
  mkdirSync(dirname(codec), { recursive: true });
  writeFileSync(codec, program);
  return codec;
}

/** A save as the game writes it. */
export const gameSaveOf = (text: string, account: string): Buffer =>
  Buffer.concat([Buffer.from(`GAME${account}`), Buffer.from(text).map((byte) => ~byte)]);
