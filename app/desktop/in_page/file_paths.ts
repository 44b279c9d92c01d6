/**
 * Where the files lie that the user drops or picks. A page is not told; the host can look it up, but only
 * later, and the path is wanted at once. So every file is looked up as soon as it comes in; one that came in
 * unseen is looked up when it is first asked for, and known from then on.
 */
export function rememberFilePaths(ask: (batch: number) => void) {
  const paths = new WeakMap<File, string>();
  const asked = new Map<number, File[]>();
  let lastBatch = 0;

  const lookUp = (list: Iterable<File> | null | undefined): void => {
    const files = [...(list ?? [])];
    if (files.length === 0) return;
    asked.set(++lastBatch, files);
    ask(lastBatch);
  };
  addEventListener(
    "change",
    ({ target }) => target instanceof HTMLInputElement && lookUp(target.files),
    true,
  );
  addEventListener("drop", (event) => lookUp(event.dataTransfer?.files), true);

  return {
    /** For the host, which reads the files' paths from the browser. */
    batch: (batch: number): File[] => asked.get(batch) ?? [],
    learn(batch: number, found: readonly string[]): void {
      for (const [at, file] of (asked.get(batch) ?? []).entries()) paths.set(file, found[at] ?? "");
      asked.delete(batch);
    },
    pathOf(file: unknown): string {
      if (!(file instanceof File)) return "";
      const path = paths.get(file);
      if (path === undefined) lookUp([file]);
      return path ?? "";
    },
  };
}
