/**
 * The program that opens and makes the game's own saves is its publisher's: whoever has it puts it beside the game's
 * item data. It is started for each question, and both that and the answer are JSON.
 */

import { spawn } from "node:child_process";
import { existsSync } from "node:fs";
import { join } from "node:path";
import type { Readable, Writable } from "node:stream";
import { getEnvironmentData, setEnvironmentData } from "node:worker_threads";
import type { HostCore } from "../../../host/core.ts";
import { log } from "../../../host/log.ts";
import { lastOutput } from "../../../host/python/process_output.ts";
import { messageOf } from "../../../shared/errors.ts";
import { recordOf, textOf } from "../../../shared/loose_values.ts";

const CODEC = "external_app/v22_parts_codes_fixed/tarv_editor_blcrypt";

/** Looks for it once. Threads that begin later know of it, too. */
export function findGameCodec({ appResources, built }: Pick<HostCore, "appResources" | "built">): void {
  const codec = [".mjs", ".cjs", ".js"].map((ending) => join(appResources, CODEC + ending)).find(existsSync);
  setEnvironmentData(CODEC, codec && [built("run_codec.js"), codec]);
}

const foundCodec = () => getEnvironmentData(CODEC) as string[] | undefined;

export const hasGameCodec = (): boolean => foundCodec() !== undefined;

const LIMIT_MS = 90_000;
const MOST_OUTPUT = 80 * 1024 * 1024;

/** For a thread that works on a save: the program in it runs out of time first, and the player reads that. */
export const SAVE_JOB_MS = LIMIT_MS + 10_000;

/** What the program prints, if it ends well. */
function run(question: string): Promise<string> {
  return new Promise((resolve, reject) => {
    const child = spawn(process.execPath, foundCodec() ?? [], {
      // By the last one, it hears that nobody waits for it any more.
      stdio: ["pipe", "pipe", "pipe", "pipe"],
      windowsHide: true,
    });
    const [input, output, errors] = child.stdio as unknown as [Writable, Readable, Readable];
    const errorOutput = lastOutput(errors);
    const end = () => child.kill("SIGKILL");
    const limit = setTimeout(end, LIMIT_MS);
    const parts: Buffer[] = [];
    let size = 0;
    output.on("data", (part: Buffer) => {
      parts.push(part);
      size += part.length;
      if (size > MOST_OUTPUT) end();
    });
    child.once("error", reject);
    child.once("close", (code, signal) => {
      clearTimeout(limit);
      if (code === 0 && size <= MOST_OUTPUT) return resolve(Buffer.concat(parts).toString());
      // Players can do nothing about it; whoever has made the program reads here what is wrong with it.
      log(`The save codec ended with ${signal ?? code}. ${errorOutput()}`.trim());
      reject(new Error("The save codec failed."));
    });
    // It need not read the question.
    input.on("error", () => {});
    input.end(question);
  });
}

export const CODEC_FAILED = "The local save codec failed; the backup is retained.";

/** Why there is no answer, for a player who has chosen the save, and for one whose mission is replayed. */
export class CodecError extends Error {
  constructor(
    message: string,
    readonly inReplay: string,
  ) {
    super(message);
  }
}

const complaints = {
  decrypt: "Could not decode this save. Check its account ID.",
  encrypt: "The save could not be sealed.",
};

interface Question {
  command: keyof typeof complaints;
  steamid: string;
  /** The save in Base64. */
  sav_data?: string;
  /** Its text. */
  yaml_content?: string;
}

interface Answer {
  success: boolean;
  yaml_content: string;
  sav_data: string;
  /** In place of `sav_data`. */
  encrypted: string;
  error: string;
}

/** The text of a save, or one in Base64. */
export async function askGameCodec(question: Question): Promise<string> {
  const complaint = complaints[question.command];
  const output = await run(JSON.stringify(question)).catch(() => {
    throw new CodecError(complaint, CODEC_FAILED);
  });
  let answer: Partial<Answer>;
  try {
    answer = recordOf<Answer>(JSON.parse(output));
  } catch (error) {
    throw new CodecError("The local save decoder returned an invalid response.", messageOf(error));
  }
  const { success, yaml_content, sav_data, encrypted } = answer;
  const save = question.command === "decrypt" ? yaml_content : sav_data || encrypted;
  if (success === true && save && typeof save === "string") return save;
  const reason = textOf(answer.error);
  throw new CodecError(`${complaint} ${reason}`.trim(), reason || "Save codec rejected this file");
}
