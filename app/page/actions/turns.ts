/** The player's commands reach the game in the order of his clicks, however slow it is. */

export interface TurnLimits {
  /** It begins after this time, whoever is still before it. */
  patienceMs?: number;
  /** The next one begins this long after it has, although it has not ended. */
  holdMs?: number;
}

let before: Promise<unknown> = Promise.resolve();
let waiting = 0;

/** Somebody has his turn after the one that is running. */
export const othersWait = (): boolean => waiting > 0;

/** Without limits, nothing else is sent until it has ended. */
export async function takeTurn<Result>(
  run: () => Promise<Result>,
  { patienceMs, holdMs }: TurnLimits = {},
): Promise<Result> {
  const earlier = before;
  let letNextGo = () => {};
  // Whoever goes ahead of a longer one does not open the way for those behind it.
  before = Promise.all([
    earlier,
    new Promise<void>((resolve) => {
      letNextGo = resolve;
    }),
  ]);
  waiting++;
  await within(patienceMs, earlier);
  waiting--;
  const own = run();
  void within(holdMs, own).then(letNextGo, letNextGo);
  return own;
}

const within = (limitMs: number | undefined, event: Promise<unknown>): Promise<unknown> =>
  limitMs === undefined
    ? event
    : Promise.race([event, new Promise((resolve) => setTimeout(resolve, limitMs))]);
