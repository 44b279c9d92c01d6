const WINDOW_MS = 600_000;
const MOST_GUESSES = 100;

/**
 * Keeps out who tries codes. A phone whose code was replaced sends the old one again and again: that is one guess, so
 * that it gets in as soon as it has the new one.
 */
export function createGuesses(now: () => number) {
  const byAddress = new Map<string, { since: number; codes: Set<string> }>();

  const isOver = ({ since }: { since: number }): boolean => now() - since >= WINDOW_MS;

  return {
    /** How many minutes the address has to wait, whatever code it sends; 0 when it need not. */
    minutesLeft(address: string): number {
      const tried = byAddress.get(address);
      if (!tried || tried.codes.size < MOST_GUESSES || isOver(tried)) return 0;
      return Math.ceil((tried.since + WINDOW_MS - now()) / 60_000);
    },
    wrong(address: string, code: string): void {
      // Nothing else can ever be right.
      if (!/^\d{6}$/.test(code)) return;
      for (const [known, tried] of byAddress) if (isOver(tried)) byAddress.delete(known);
      const tried = byAddress.get(address) ?? { since: now(), codes: new Set() };
      byAddress.set(address, tried);
      tried.codes.add(code);
    },
  };
}
