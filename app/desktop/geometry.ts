/** Screen geometry, in the browser's own device-independent pixels. */

export interface Rectangle {
  x: number;
  y: number;
  width: number;
  height: number;
}

export interface Display {
  bounds: Rectangle;
  /** What is left of the display beside the system's bars. */
  workArea: Rectangle;
  primary: boolean;
  /** How many of its own pixels stand for one of the browser's, along each side. */
  pixelRatio?: number;
}

export const sameRectangle = (a: Rectangle, b: Rectangle): boolean =>
  a.x === b.x && a.y === b.y && a.width === b.width && a.height === b.height;
