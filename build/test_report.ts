/** Node's own report of a test run. It ends with what has failed, and how to run that alone. */

import { Readable } from "node:stream";
import type { EventData } from "node:test";
import { spec, type TestEvent, tap } from "node:test/reporters";
import { sourceOf } from "./bundle_tests.ts";

export const failureLines = (failed: readonly string[], command: string): string =>
  `Failed: ${failed.join(", ")}\nTo run that alone: ${command}\n`;

/** On Windows as `build/windows` has it, it stays the command that was typed on Linux. */
const COMMAND = process.env.npm_lifecycle_event === "test:windows" ? "npm run test:windows" : "npm test";

/** More would fill the screen. */
const MOST_TOLD = 3;

/** They fail because of others, which are told. */
const FOLLOWS = ["subtestsFailed", "cancelledByParent"];

/** By the file that they stand in, the names of the tests that have failed there. */
type Failures = Map<string, string[]>;

async function* noteFailures(
  events: AsyncIterable<TestEvent>,
  failures: Failures,
): AsyncGenerator<TestEvent, void> {
  /** Of the file whose tests come now. */
  let names: string[] = [];
  const note = ({ name, nesting, file = "", details }: EventData.TestFail): void => {
    const { failureType, message } = details.error as Error & { failureType: string };
    const isTest = details.type !== "suite" && name !== file;
    if (!FOLLOWS.includes(failureType)) names.push(isTest ? name : message);
    if (nesting > 0) return;
    const source = name.endsWith(".test.ts") ? name : sourceOf(file);
    failures.set(source, [...(failures.get(source) ?? []), ...names]);
    names = [];
  };
  for await (const event of events) {
    if (event.type === "test:fail") note(event.data);
    yield event;
  }
}

function outcome(failures: Failures): string {
  if (!failures.size) return "All tests have passed.\n";
  const told = [...failures].slice(0, MOST_TOLD);
  const left = failures.size - told.length;
  const failed = told.map(([file, [first, ...others]]) => {
    // A file may fail without a test that does.
    const more = others.length ? `, and ${others.length} more` : "";
    return first ? `${file} (${first}${more})` : file;
  });
  return failureLines(
    left ? [...failed, `and ${left} more files`] : failed,
    `${COMMAND} ${told.map(([file]) => file).join(" ")}`,
  );
}

export default async function* report(events: AsyncIterable<TestEvent>): AsyncGenerator<string, void> {
  const failures: Failures = new Map();
  const noted = noteFailures(events, failures);
  yield* process.stdout.isTTY ? Readable.from(noted).pipe(new spec()) : tap(noted);
  yield outcome(failures);
}
