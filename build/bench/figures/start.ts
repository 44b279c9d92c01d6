import { join } from "node:path";
import { makeFolder } from "../../package/folder.ts";
import { end, newHome, startEmptyWindow, startHost } from "../application.ts";
import { type Figures, inTurns, median } from "../figure.ts";

const ROUNDS = 9;

/** Until the player sees the page. */
export async function* figures(): Figures {
  const home = await newHome();
  const starts: { time: number; parts: string }[] = [];
  const start = async (program?: string) => {
    const { host, ...start } = await startHost(home, {}, program);
    await end(host);
    if (!program) starts.push(start);
    return start.time;
  };
  // Only there can it be made.
  const hasPackage = process.platform === "linux";
  const folder = join(home, "package");
  if (hasPackage) await makeFolder(folder, { platform: "linux" });
  const { ours, packaged, empty } = await inTurns(ROUNDS, {
    ours: () => start(),
    packaged: async () => (hasPackage ? start(join(folder, "zorv")) : Number.NaN),
    empty: () => startEmptyWindow(home),
  });

  const usual = median(ours);
  const { parts = "" } = starts.find(({ time }) => time === usual) ?? {};
  yield { name: "Start", ours, baseline: empty, than: "an empty window", aim: 1.5, parts };
  if (hasPackage) {
    const than = "the start from source";
    yield { name: "Start of what players download", ours: packaged, baseline: ours, than, aim: 1.1 };
  }
}
