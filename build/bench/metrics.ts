import type { Page } from "puppeteer-core";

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
