/*
 * Compares a command sent from the page through zorv.bridgeRequest with the same command sent
 * straight from this process. Both carry the same payload, and the two ways take turns.
 */
import { openApplication } from "../application.ts";
import { type Figures, inTurns, timeOf } from "../figure.ts";

const COMMAND = { action: "set_target_player", payload: { target_player: "1|Bob" }, timeout: 10 };

export async function* figures(): Figures {
  const { page, command } = await openApplication();
  const { ours, baseline } = await inTurns(300, {
    // The page's own clock: what a click feels like, without the way from here to the page.
    ours: () =>
      page.evaluate(async (payload) => {
        const from = performance.now();
        const { data } = await zorv.bridgeRequest({ method: "POST", path: "/action", payload });
        const time = performance.now() - from;
        // The clock has stopped by now, so this check costs nothing, but a refused command never
        // counts as a time.
        if (!(data as { ok?: boolean }).ok) throw new Error("The game refuses it");
        return time;
      }, COMMAND),
    baseline: () => timeOf(() => command(COMMAND)),
  });
  yield { name: "A command from the page to the game", ours, baseline, than: "a plain POST", aim: 4 };
}
