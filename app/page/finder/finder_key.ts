/** The letter, whatever the keyboard's language calls its key. */
const K = 75;

const WRITING = "textarea, select, input:not([type=checkbox], [type=radio], [type=range])";

/** Ctrl+K, or Cmd+K, but for a field in which the player writes. */
export const isFinderKey = ({
  keyCode,
  ctrlKey,
  metaKey,
  altKey,
  shiftKey,
  target,
}: KeyboardEvent): boolean =>
  keyCode === K &&
  (ctrlKey || metaKey) &&
  !altKey &&
  !shiftKey &&
  !(target instanceof Element && target.matches(WRITING));
