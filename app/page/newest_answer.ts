/** For requests of which only the newest one's answer counts, in whatever order they come. */
export function newestAnswers() {
  let newest = 0;
  return {
    /** Undefined when the answer comes too late to count. */
    async wait<Reply>(request: Promise<Reply>): Promise<Reply | undefined> {
      const own = ++newest;
      const reply = await request;
      return own === newest ? reply : undefined;
    },
    /** Whatever is under way no longer counts. */
    drop(): void {
      newest++;
    },
  };
}
