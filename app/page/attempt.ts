/** Runs what must not keep the rest of the page from the user when it fails; the console has the reason. */
export async function attempt(failure: string, run: () => unknown, tell = console.error): Promise<void> {
  try {
    await run();
  } catch (error) {
    tell(`[ZORV] ${failure}:`, error);
  }
}
