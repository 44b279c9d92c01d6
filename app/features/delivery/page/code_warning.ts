/** Beside a button that gives items: what is wrong with their codes. The cards that say so may be out of sight. */

import { lineBeside } from "../../../page/actions/answer_place.ts";
import { type Answer, answerIn, reviewAnswers } from "../../../page/actions/answers.ts";
import { newestAnswers } from "../../../page/newest_answer.ts";
import { onTabShown } from "../../../page/tabs.ts";

interface GivenCode {
  code: string;
  /** What the player calls it. */
  name: string;
}

/** As many cards as a list shows at once. */
const MOST_READ = 40;
const PAUSE_MS = 250;

/** To be called with what the button would give, whenever that may have changed. */
export function warnBeside(button: HTMLElement): (given: readonly GivenCode[]) => void {
  const answers = newestAnswers();
  let codes: readonly GivenCode[] = [];
  let due: number | undefined;
  let answer: Answer | undefined;
  let problem = "";
  let names = "";

  function tell(): void {
    reviewAnswers();
    if (!problem) return;
    answer ??= answerIn(lineBeside(button));
    answer.tell({ text: problem, details: names, kind: "warning", isOpen: true, problem: () => problem });
  }

  async function look(): Promise<void> {
    const { resolveOfflineRows } = await import("../../item_resolver/page/index.ts");
    const rows = await answers.wait(resolveOfflineRows(codes.map(({ code }) => code)));
    if (!rows) return;
    const broken = codes.flatMap(({ code, name }) => {
      const { ok, human, isUnread, message = "" } = rows.get(code) ?? { ok: true };
      return ok || human || isUnread ? [] : { name, message };
    });
    problem = broken[0]?.message ?? "";
    names = codes.length > 1 ? broken.map(({ name }) => name).join(", ") : "";
    tell();
  }

  // On another page, answers are forgotten.
  onTabShown(tell);
  return (given) => {
    const first = given.slice(0, MOST_READ);
    if (JSON.stringify(first) === JSON.stringify(codes)) return;
    codes = first;
    clearTimeout(due);
    if (codes.length) {
      due = window.setTimeout(look, PAUSE_MS);
    } else {
      // At once: beside it may soon stand the button that brings them back, and it would move that.
      answers.drop();
      problem = "";
      tell();
    }
  };
}
