/** The page is drawn from plain data, at most once a frame. */

let draw = (): void => {};
let isWaiting = false;

export function drawWith(run: () => void): void {
  draw = run;
  run();
}

export function redraw(): void {
  if (isWaiting) return;
  isWaiting = true;
  requestAnimationFrame(() => {
    isWaiting = false;
    draw();
  });
}
