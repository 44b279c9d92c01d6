/** What something costs the player, beside a baseline taken in turns with it: machines differ, and so do their moods. */
interface Figure {
  name: string;
  ours: readonly number[];
  baseline: readonly number[];
  /** What the baseline is: "2 × an empty window". */
  than: string;
  /** At most so many times the baseline. Half as slow again as today should miss it. */
  aim: number;
  unit?: string;
  /** Where it comes from, if that is known. */
  parts?: string;
}

/** A file in `figures/` takes its figures one after the other. */
export type Figures = AsyncGenerator<Figure>;

const quantile = (values: readonly number[], part: number): number =>
  values.toSorted((a, b) => a - b)[Math.floor(values.length * part)] ?? Number.NaN;
export const median = (values: readonly number[]): number => quantile(values, 0.5);

const short = (value: number): string => value.toFixed(value < 10 ? 2 : value < 100 ? 1 : 0);
/** The median, and between what half of them lie. */
const spread = (values: readonly number[]): string =>
  `${short(median(values))} (${short(quantile(values, 0.25))}–${short(quantile(values, 0.75))})`;

export function lineOf({ name, ours, baseline, than, aim, unit = "ms", parts }: Figure): string {
  const times = median(ours) / median(baseline);
  return [
    `${times <= aim ? "✓" : "✗ missed:"} ${name}`,
    `    ${times.toFixed(2)} × ${than}, aim: at most ${aim} ×`,
    `    ${spread(ours)} against ${spread(baseline)} ${unit}`,
    ...(parts ? [`    ${parts}`] : []),
    "",
  ].join("\n");
}

/** A busy moment of the machine falls on all of them. What comes first is still compiled, or finds no file in memory. */
export async function inTurns<Name extends string>(
  rounds: number,
  measures: Record<Name, () => Promise<number>>,
): Promise<Record<Name, number[]>> {
  const names = Object.keys(measures) as Name[];
  const taken = Object.fromEntries(names.map((name) => [name, []])) as unknown as Record<Name, number[]>;
  const warmUp = Math.ceil(rounds / 10);
  for (let round = -warmUp; round < rounds; round++) {
    for (const name of names) {
      const value = await measures[name]();
      if (round >= 0) taken[name].push(value);
    }
  }
  return taken;
}

export async function timeOf(run: () => Promise<unknown>): Promise<number> {
  const from = performance.now();
  await run();
  return performance.now() - from;
}
