/** Where a tour's card stands, so that the player sees what it is about. */

interface Size {
  width: number;
  height: number;
}

export interface Box extends Size {
  left: number;
  top: number;
}

/** Between the card, what it is about, and the edges of the window. */
const GAP = 16;
/** Where the window has no more room: the frame around it needs this much. */
const LEAST_GAP = 12;
/** So much of something large is enough to know it by. */
const LEAST_SEEN = 72;

/** In the order in which one looks for it there. */
function places({ left, top, width, height }: Box, card: Size, view: Size): [left: number, top: number][] {
  const [right, bottom] = [view.width - card.width - GAP, view.height - card.height - GAP];
  const [above, below] = [top - card.height - GAP, top + height + GAP];
  return [
    [left, below],
    [left, above],
    [left + width + GAP, top],
    [left - card.width - GAP, top],
    [right, below],
    [GAP, bottom],
    [right, GAP],
    [right, bottom],
  ];
}

const within = (at: number, size: number, space: number): number =>
  Math.round(Math.max(GAP, Math.min(at, space - size - GAP)));

const isApart = (one: Box, other: Box): boolean =>
  one.left >= other.left + other.width + LEAST_GAP ||
  other.left >= one.left + one.width + LEAST_GAP ||
  one.top >= other.top + other.height + LEAST_GAP ||
  other.top >= one.top + one.height + LEAST_GAP;

const shared = (one: Box, other: Box): number => {
  const width = Math.min(one.left + one.width, other.left + other.width) - Math.max(one.left, other.left);
  const height = Math.min(one.top + one.height, other.top + other.height) - Math.max(one.top, other.top);
  return Math.max(0, width) * Math.max(0, height);
};

interface Placed {
  card: Box;
  /** What is framed: of something that fills the window, the part above the card. */
  frame: Box;
}

/** The card covers as little of the target as it can. Nothing where the window is too small for the card alone. */
export function placeBeside(target: Box, card: Size, view: Size): Placed | undefined {
  const top = Math.max(target.top, 0);
  const height = Math.min(target.top + target.height, view.height) - top;
  const frame = { left: target.left, top, width: target.width, height };
  const fits = (box: Box) =>
    box.left + box.width + GAP <= view.width && box.top + box.height + GAP <= view.height;
  const boxes = places(frame, card, view).map(([left, top]) => ({
    ...card,
    left: within(left, card.width, view.width),
    top: within(top, card.height, view.height),
  }));
  const beside = boxes.find((box) => fits(box) && isApart(box, frame));
  if (beside) return { card: beside, frame };

  const lowest = view.height - card.height - GAP;
  const seen = lowest - GAP - top;
  if (seen < LEAST_SEEN) {
    const [least] = boxes.filter(fits).sort((one, other) => shared(one, frame) - shared(other, frame));
    return least && { card: least, frame };
  }
  return {
    card: { ...card, left: within(frame.left + GAP, card.width, view.width), top: lowest },
    frame: { ...frame, height: seen },
  };
}
