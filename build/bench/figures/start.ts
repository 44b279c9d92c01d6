import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { makeFolder } from "../../package/folder.ts";
import { end, newHome, startHost, startIdleNode, startWindow } from "../application.ts";
import { type Figures, inTurns, median } from "../figure.ts";

const ROUNDS = 9;

/** What the browser has to read before anything can be seen: it stays hidden, without script and pictures. */
async function markupAlone(): Promise<string> {
  const page = await readFile("dist/page/renderer.html", "utf8");
  return page.replace(/<script\b.*?<\/script>|<(img|link)\b[^>]*>/gs, "");
}

/** The host runs in Node.js, which starts before all else. */
async function startMarkup(home: string, page: string): Promise<number> {
  const from = performance.now();
  const node = await startIdleNode();
  const nodeTime = performance.now() - from;
  await end(node);
  return nodeTime + (await startWindow(home, page));
}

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
  const page = await markupAlone();
  const { ours, packaged, markup } = await inTurns(ROUNDS, {
    ours: () => start(),
    packaged: async () => (hasPackage ? start(join(folder, "zorv")) : Number.NaN),
    markup: () => startMarkup(home, page),
  });

  const usual = median(ours);
  const { parts = "" } = starts.find(({ time }) => time === usual) ?? {};
  yield {
    name: "Start",
    ours,
    baseline: markup,
    than: "Node.js and the page without its script",
    aim: 1.8,
    parts,
  };
  if (hasPackage) {
    const than = "the start from source";
    yield { name: "Start of what players download", ours: packaged, baseline: ours, than, aim: 1.1 };
  }
}
