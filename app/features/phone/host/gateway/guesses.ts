const WINDOW_MS = 600_000;
const MOST_GUESSES = 100;

/** One computer can take hundreds of addresses: those that were never let in also have a limit together. */
const STRANGERS = "strangers";
const MOST_OF_STRANGERS = 300;

interface Guesses {
  since: number;
  codes: Set<string>;
}

/**
 * Keeps out who tries codes. A phone whose code was replaced sends the old one again and again: that is one guess, so
 * that it gets in as soon as it has the new one.
 */
export function createGuesses(now: () => number) {
  /** By address. */
  const guesses = new Map<string, Guesses>();
  const letIn = new Set<string>();

  const isOver = ({ since }: Guesses): boolean => now() - since >= WINDOW_MS;

  function minutesOf(who: string, most: number): number {
    const tried = guesses.get(who);
    if (!tried || tried.codes.size < most || isOver(tried)) return 0;
    return Math.ceil((tried.since + WINDOW_MS - now()) / 60_000);
  }

  return {
    /** How many minutes the address has to wait, whatever code it sends; 0 when it need not. */
    minutesLeft: (address: string): number =>
      minutesOf(address, MOST_GUESSES) || (letIn.has(address) ? 0 : minutesOf(STRANGERS, MOST_OF_STRANGERS)),
    wrong(address: string, code: string): void {
      // Nothing else can ever be right.
      if (!/^\d{6}$/.test(code)) return;
      for (const [known, tried] of guesses) if (isOver(tried)) guesses.delete(known);
      for (const who of letIn.has(address) ? [address] : [address, STRANGERS]) {
        const tried = guesses.get(who) ?? { since: now(), codes: new Set() };
        guesses.set(who, tried);
        tried.codes.add(code);
      }
    },
    right: (address: string): void => void letIn.add(address),
  };
}
