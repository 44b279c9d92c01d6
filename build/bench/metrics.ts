import { execFileSync } from "node:child_process";
import type { Page } from "puppeteer-core";

/** Resident memory of a process in megabytes, as the system counts it. */
export const memoryOf = (pid: number | undefined): number =>
  Number(execFileSync("ps", ["-o", "rss=", "-p", String(pid)])) / 1024;

/** The browser's process that the page runs in: pictures lie there as well, which no count of its objects has. */
export async function pageProcess(page: Page): Promise<number | undefined> {
  const session = await page.browser().target().createCDPSession();
  const { processInfo } = await session.send("SystemInfo.getProcessInfo");
  return processInfo.find(({ type }) => type === "renderer")?.id;
}

/** What the browser says of the page, by the names that it has for it. */
export async function metricsOf(page: Page) {
  const session = await page.createCDPSession();
  await session.send("Performance.enable");
  return {
    collectGarbage: () => session.send("HeapProfiler.collectGarbage"),
    async read(wanted: string): Promise<number> {
      const { metrics } = await session.send("Performance.getMetrics");
      return metrics.find(({ name }) => name === wanted)?.value ?? Number.NaN;
    },
  };
}
