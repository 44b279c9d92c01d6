import { spawnSync } from "node:child_process";
import type { Machine } from "./machine.ts";

/**
 * Programs on Linux read and write paths in the encoding of the user's locale. The plain "C", which also stands in for
 * one that is not installed, has ASCII alone: a browser whose data lies in "Müller" then waits for it without end, a
 * file dialog answers with question marks, and an error that names such a folder is not shown. This is what to add to
 * their environment, so that they know all letters.
 */
export function readablePaths({ platform, env }: Pick<Machine, "platform" | "env">): Record<string, string> {
  if (platform !== "linux") return {};
  const { stdout } = spawnSync("locale", ["charmap"], { env, encoding: "utf8" });
  if (!stdout || stdout.trim() === "UTF-8") return {};
  // It names the encoding; the language stays the user's.
  return { LC_ALL: "C.UTF-8", LANGUAGE: env.LANGUAGE || env.LC_ALL || env.LC_MESSAGES || env.LANG || "" };
}
