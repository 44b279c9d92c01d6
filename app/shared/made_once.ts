interface MadeOnce<Made> {
  (): Promise<Made>;
  /** What has been asked for, if anybody has. */
  begun(): Promise<Made> | undefined;
}

/** Makes it once, when it is first asked for. What failed is tried again. */
export function madeOnce<Made>(make: () => Promise<Made>): MadeOnce<Made> {
  let made: Promise<Made> | undefined;
  const get = () => {
    made ??= make().catch((error) => {
      made = undefined;
      throw error;
    });
    return made;
  };
  return Object.assign(get, { begun: () => made });
}
