declare global {
  /** The host's operations; in place before the page's first script. */
  const zorv: ZorvApi;
}
