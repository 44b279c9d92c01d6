/** The letter, whatever the keyboard's language calls its key. */
const K = 75;

/** Ctrl+K, or Cmd+K. */
export const isFinderKey = ({ keyCode, ctrlKey, metaKey, altKey, shiftKey }: KeyboardEvent): boolean =>
  keyCode === K && (ctrlKey || metaKey) && !altKey && !shiftKey;
