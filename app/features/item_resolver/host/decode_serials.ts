import type { PythonTools } from "../../../host/python/python_tools.ts";
import { serialValidationMessage } from "../../../shared/item_serial.ts";
import { textOf } from "../../../shared/loose_values.ts";

export type Tools = Pick<PythonTools, "runExternalPythonJson">;

/** A program for a function of the tools that takes many items. */
export const manyItems = (name: string, input: string): string => `import json, sys
from own_tools.many_items import ${name}
print(json.dumps(${name}(${input}), default=str))`;

type SerialDecodeEntry =
  /** What was no code has none. */
  { ok: true; human: string; serialized: string } | { ok: false; message: string; isUnread: boolean };

/** The publisher's tools may leave out what says no more than the item's text does. */
interface Conversion {
  ok?: boolean;
  deserialized?: string;
  serialized?: string;
  message?: string;
}

/** Decodes all codes in one run. Any other text is an item's own text already. */
export async function humanizeSerialsForCards(
  tools: Tools,
  serials: readonly string[],
): Promise<ReadonlyMap<string, SerialDecodeEntry>> {
  const entries = new Map<string, SerialDecodeEntry>(
    serials.map((text) => [text, { ok: true, human: text, serialized: "" }]),
  );
  const codes = [...entries.keys()].filter((text) => text.startsWith("@U"));
  if (codes.length === 0) return entries;

  const reply = await tools.runExternalPythonJson<Conversion[]>(
    manyItems("decode_serials", "json.load(sys.stdin)"),
    JSON.stringify(codes),
    Math.max(20_000, 250 * codes.length),
  );
  codes.forEach((code, place) => {
    const row: Partial<Conversion> | undefined = Array.isArray(reply) ? reply[place] : reply;
    const human = textOf(row?.deserialized);
    const serialized = textOf(row?.serialized, code);
    // The tools also read a list of codes, whose parts would make up an item that nobody has.
    const problem =
      human && row?.ok !== false
        ? serialValidationMessage(serialized)
        : textOf(row?.message, "Serial decode failed.");
    entries.set(
      code,
      problem
        ? { ok: false, message: problem, isUnread: !Array.isArray(reply) }
        : { ok: true, human, serialized },
    );
  });
  return entries;
}
