/** Runs in the page, which then has all this as `bench`. */
export function installTools() {
  const PATIENCE_MS = 60_000;
  /** Between two letters. */
  const TYPING_MS = 50;

  const frame = () => new Promise(requestAnimationFrame);
  const layOut = () => document.body.getBoundingClientRect();

  async function until<T>(find: () => T): Promise<NonNullable<T>> {
    for (const end = performance.now() + PATIENCE_MS; performance.now() < end; await frame()) {
      const found = find();
      if (found) return found;
    }
    throw new Error(`It never came: ${find}`);
  }

  const find = <Found extends HTMLElement = HTMLElement>(selector: string): Found => {
    const found = document.querySelector<Found>(selector);
    if (!found) throw new Error(`The page has no ${selector}`);
    return found;
  };

  const click = (selector: string) => find(selector).click();

  function enter(selector: string, text: string): void {
    const field = find<HTMLInputElement>(selector);
    field.value = text;
    field.dispatchEvent(new Event(field.matches("select") ? "change" : "input", { bubbles: true }));
  }

  /** Until the browser could draw it. */
  function timeOf(run: () => unknown): number {
    // What has changed meanwhile is none of it.
    layOut();
    const from = performance.now();
    run();
    layOut();
    return performance.now() - from;
  }

  /** What the browser itself takes to show a copy of this: nobody can draw it in less. */
  function copyTime(selector: string): number {
    const original = find(selector);
    const copy = document.createElement("div");
    // Nobody translates it.
    copy.dataset.i18nSkip = "";
    const time = timeOf(() => {
      copy.append(original.cloneNode(true));
      original.after(copy);
    });
    copy.remove();
    return time;
  }

  /** What the page works for each of these changes to a list, beside a copy of what it then shows. */
  async function changesOf(list: string, changes: (() => unknown)[]) {
    const ours: number[] = [];
    const baseline: number[] = [];
    for (let round = -2; round < 10; round++) {
      let [changed, copied] = [0, 0];
      for (const change of changes) {
        changed += timeOf(change);
        copied += copyTime(list);
        await new Promise((resolve) => setTimeout(resolve, TYPING_MS));
      }
      if (round < 0) continue;
      ours.push(changed / changes.length);
      baseline.push(copied / changes.length);
    }
    return { ours, baseline };
  }

  /** How long the page answers nobody, at worst, while this runs. */
  async function longestSilence(run: () => Promise<unknown>): Promise<number> {
    let worst = 0;
    let last = performance.now();
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      const now = performance.now();
      worst = Math.max(worst, now - last);
      last = now;
      port2.postMessage(0);
    };
    port2.postMessage(0);
    await run();
    port1.close();
    return worst;
  }

  /** Pastes these items anew, and waits until the list below says of each what it is. */
  async function listItems(codes: readonly string[]): Promise<void> {
    click('[data-workspace-section="validate"]');
    const list = find('[data-field="validatorBulkInput"]');
    for (const text of ["", codes.join("\n")]) {
      enter("#validatorBulkInput", text);
      await until(() => list.hidden === !text);
    }
    await until(() => {
      const areTold = !list.querySelector(".code-card:not(:has(.item-words))");
      if (areTold) list.querySelector<HTMLElement>(".serial-card-grid > button")?.click();
      return list.querySelectorAll(".item-words").length === codes.length;
    });
  }

  const tools = { until, find, click, enter, timeOf, copyTime, changesOf, longestSilence, listItems };
  Object.assign(globalThis, { bench: tools });
  return tools;
}

declare global {
  const bench: ReturnType<typeof installTools>;
}
