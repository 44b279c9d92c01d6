import { openApplication } from "../application.ts";
import type { Figures } from "../figure.ts";
import { metricsOf } from "../metrics.ts";

/** Ten minutes at one every four seconds. */
const POLLS = 150;

/** How the page grows while the game's status is read as often as in ten minutes, with news each time. */
export async function* figures(): Figures {
  const { page } = await openApplication();
  const { collectGarbage, read } = await metricsOf(page);
  const poll = (times: number) =>
    page.evaluate(async (times) => {
      const { state } = window as unknown as { state: { selectedTarget: string } };
      for (let turn = 0; turn < times; turn++) {
        const payload = {
          action: "set_target_player",
          payload: { target_player: ["0|Alice", "1|Bob"][turn % 2] },
          timeout: 10,
        };
        await zorv.bridgeRequest({ method: "POST", path: "/action", payload });
        const seen = state.selectedTarget;
        // As if the window had just been uncovered: the next poll comes at once.
        document.dispatchEvent(new Event("visibilitychange"));
        while (state.selectedTarget === seen) await new Promise((resolve) => setTimeout(resolve, 1));
      }
    }, times);
  const look = async () => {
    await collectGarbage();
    return { memory: (await read("JSHeapUsedSize")) / 1024, listeners: await read("JSEventListeners") };
  };
  // The browser goes on compiling for a while, and keeps what it made.
  await poll(6 * POLLS);
  const before = await look();
  await poll(POLLS);
  const after = await look();
  const than = "before";
  const [memory, listeners] = [[after.memory], [after.listeners]];
  const unit = "KB";
  yield {
    name: "The page after ten minutes",
    ours: memory,
    baseline: [before.memory],
    than,
    aim: 1.02,
    unit,
  };
  yield { name: "Its listeners", ours: listeners, baseline: [before.listeners], than, aim: 1, unit: "" };
}
