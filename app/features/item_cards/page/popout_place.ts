/** Where a popout goes that shows a picture larger than the page does. In CSS pixels. */

const WIDTH = 580;
const GAP = 12;

interface Size {
  width: number;
  height: number;
}

export const popoutWidth = (window: Size): number => Math.min(WIDTH, window.width - 2 * GAP);

/** Beside the picture where there is room, and as far down as leaves all of it in sight. */
export function placeBeside(
  picture: { left: number; right: number; top: number },
  height: number,
  window: Size,
): { left: number; top: number } {
  const width = popoutWidth(window);
  const right = picture.right + GAP;
  const left = picture.left - GAP - width;
  const lowest = window.height - GAP - height;
  let x = Math.max((window.width - width) / 2, GAP);
  if (right + width <= window.width - GAP) x = right;
  else if (left >= GAP) x = left;
  // A picture between two pixels is blurred.
  return { left: Math.round(x), top: Math.round(Math.max(Math.min(picture.top, lowest), GAP)) };
}
