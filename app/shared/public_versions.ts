/** The one order of the version numbers that players see. */

interface PublicVersion {
  /** Major, minor, patch and build. */
  numbers: readonly number[];
  /** Empty for a release. */
  label: "" | "alpha" | "beta";
  labelNumber: number;
}

/** As it may have been written by hand. */
const normalizeVersion = (value: unknown): string =>
  String(value ?? "")
    .trim()
    .replace(/^v/i, "");

const PUBLIC_VERSION = /^(\d+)\.(\d+)\.(\d+)(?:\.(\d+))?(?:-(alpha|beta)\.(\d+))?$/i;

function parsePublicVersion(value: unknown): PublicVersion | undefined {
  const parts = PUBLIC_VERSION.exec(normalizeVersion(value));
  if (!parts) return undefined;
  const [, major, minor, patch, build = 0, label = "", labelNumber = 0] = parts;
  return {
    numbers: [major, minor, patch, build].map(Number),
    label: label.toLowerCase() as PublicVersion["label"],
    labelNumber: Number(labelNumber),
  };
}

/** Those before a release come before it. */
const LABELS = ["alpha", "beta", ""];

/** Negative, 0 or positive, as for sorting. What is no version number is compared as text. */
export function comparePublicVersions(left: unknown, right: unknown): number {
  const [one, other] = [parsePublicVersion(left), parsePublicVersion(right)];
  if (!one || !other) return normalizeVersion(left).localeCompare(normalizeVersion(right));
  const ranks = ({ numbers, label, labelNumber }: PublicVersion) => [
    ...numbers,
    LABELS.indexOf(label),
    labelNumber,
  ];
  const others = ranks(other);
  return (
    ranks(one)
      .map((rank, at) => rank - (others[at] ?? 0))
      .find(Boolean) ?? 0
  );
}

export const isNewerPublicVersion = (remote: unknown, local: unknown): boolean =>
  Boolean(remote && local) && comparePublicVersions(remote, local) > 0;
