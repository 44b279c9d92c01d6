import type { Page } from "puppeteer-core";
import { openApplication } from "../application.ts";
import { type Figures, inTurns, median } from "../figure.ts";
import { metricsOf } from "../metrics.ts";

/** In one turn. */
const POLLS = 15;

/** Gives what the page works for a status, in milliseconds. */
async function watchStatus(page: Page): Promise<() => Promise<number>> {
  const { read } = await metricsOf(page);
  return async () => {
    const before = await read("TaskDuration");
    await page.evaluate(async () => {
      const { state } = window as unknown as { state: { bridgeStatusPollTimer: number | null } };
      const due = state.bridgeStatusPollTimer;
      // As if the window had just been uncovered: the next poll comes at once.
      document.dispatchEvent(new Event("visibilitychange"));
      while ([due, null].includes(state.bridgeStatusPollTimer)) {
        await new Promise((resolve) => setTimeout(resolve, 1));
      }
    });
    return 1000 * ((await read("TaskDuration")) - before);
  };
}

/** The game says every four seconds how it stands. */
export async function* figures(): Figures {
  const { page, command } = await openApplication();
  const work = await watchStatus(page);
  const usual = async (prepare: (turn: number) => Promise<unknown>) => {
    const times: number[] = [];
    for (let turn = 0; turn < POLLS; turn++) {
      await prepare(turn);
      times.push(await work());
    }
    return median(times);
  };
  const speak = (language: string) =>
    page.evaluate(async (language) => {
      const { zorvI18n } = window as unknown as { zorvI18n: { setLanguage(language: string): void } };
      if (document.documentElement.lang !== language) zorvI18n.setLanguage(language);
      await bench.until(() => document.documentElement.lang === language);
    }, language);
  const target = (turn: number) =>
    command({
      action: "set_target_player",
      payload: { target_player: `${turn % 4}` },
      timeout: 10,
    });

  const { german, english, news } = await inTurns(10, {
    german: () => usual(() => speak("de")),
    english: () => usual(() => speak("en")),
    news: () => usual(target),
  });
  const than = "the same in English";
  yield { name: "A status without news, translated", ours: german, baseline: english, than, aim: 1.5 };
  // It also draws the sign with which the page shows that somebody else has named him.
  const without = "one without news";
  yield { name: "A status with another target", ours: news, baseline: english, than: without, aim: 18 };
}
