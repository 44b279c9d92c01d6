/** What players read of a mission's state. */

const labels: Readonly<Record<string, string>> = {
  completed: "Completed",
  active: "In progress",
  accepted: "Accepted",
  available: "Available",
  locked: "Locked",
  failed: "Failed",
  None: "Not started",
  unavailable: "Unavailable — status unknown",
};

/** The game gives no state to what was never begun; a state that is missing says nothing. */
export const stateLabel = (state: string | null | undefined): string =>
  labels[state === null ? "None" : (state ?? "")] ?? "Status unknown";
