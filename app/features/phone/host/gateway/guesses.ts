const WINDOW_MS = 600_000;
const MOST_GUESSES = 100;

/** One computer can take hundreds of addresses: those that the code has not let in also have a limit together. */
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
export function createGuesses(now: () => number, currentCode: () => string) {
  /** By address. */
  const guesses = new Map<string, Guesses>();
  /** By address, the code with which it last got in: whoever has not come with the next one is a stranger again. */
  const letIn = new Map<string, string>();
  const isStranger = (address: string): boolean => letIn.get(address) !== currentCode();

  const isOver = ({ since }: Guesses): boolean => now() - since >= WINDOW_MS;

  function minutesOf(who: string, most: number): number {
    const tried = guesses.get(who);
    if (!tried || tried.codes.size < most || isOver(tried)) return 0;
    return Math.ceil((tried.since + WINDOW_MS - now()) / 60_000);
  }

  return {
    /** How many minutes the address has to wait, whatever code it sends; 0 when it need not. */
    minutesLeft: (address: string): number =>
      minutesOf(address, MOST_GUESSES) || (isStranger(address) ? minutesOf(STRANGERS, MOST_OF_STRANGERS) : 0),
    wrong(address: string, code: string): void {
      // Nothing else can ever be right.
      if (!/^\d{6}$/.test(code)) return;
      for (const [known, tried] of guesses) if (isOver(tried)) guesses.delete(known);
      for (const who of isStranger(address) ? [address, STRANGERS] : [address]) {
        const tried = guesses.get(who) ?? { since: now(), codes: new Set() };
        guesses.set(who, tried);
        tried.codes.add(code);
      }
    },
    right: (address: string): void => void letIn.set(address, currentCode()),
  };
}
