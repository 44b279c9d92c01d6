/** What the player stops overtakes his earlier clicks: those that still wait must not start it again afterwards. */

const STOPPED = "Not sent: you have stopped it.";

export function stopSwitch() {
  let stops = 0;
  return {
    stop(): void {
      stops++;
    },
    /** For a click of this moment: says once it has been stopped. */
    watch(): () => string {
      const before = stops;
      return () => (stops === before ? "" : STOPPED);
    },
  };
}
