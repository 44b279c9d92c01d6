import type { DevtoolsSession } from "./devtools_pipe.ts";
import type { Display } from "./geometry.ts";

/** The displays as the browser sees them, in the pixels in which it places windows; empty if it can't tell. */
export async function readDisplays(page: DevtoolsSession): Promise<Display[]> {
  try {
    const { screenInfos } = await page.send("Emulation.getScreenInfos");
    return screenInfos.map((screen) => ({
      bounds: { x: screen.left, y: screen.top, width: screen.width, height: screen.height },
      workArea: {
        x: screen.availLeft,
        y: screen.availTop,
        width: screen.availWidth,
        height: screen.availHeight,
      },
      primary: screen.isPrimary,
      pixelRatio: screen.devicePixelRatio,
    }));
  } catch {
    return [];
  }
}
