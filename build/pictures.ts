/** Takes the README's pictures: the running application, with the practice game. */

import { mkdir } from "node:fs/promises";
import { openPage } from "../test/page_steps.ts";
import { endAll, openApplication } from "./bench/application.ts";

const FOLDER = "docs";

try {
  const { page } = await openApplication();
  await page.setViewport({ width: 1280, height: 800 });
  const take = async (name: string) => {
    await page.waitForNetworkIdle();
    await page.screenshot({ path: `${FOLDER}/${name}.webp`, quality: 90 });
  };
  await mkdir(FOLDER, { recursive: true });
  await take("home");
  await openPage(page, "Inventory & Bank");
  await page.locator("#invRefreshBtn").click();
  await page.locator("#invBackpackGrid .item").click();
  await take("inventory");
} finally {
  await endAll();
}
