/** The page is drawn from plain data, at most once a frame. */

let draw = (): void => {};
let isWaiting = false;
/** The player holds a button down: it stays where it is until he lets go. */
let isPressed = false;

export function drawWith(run: () => void): void {
  draw = run;
  run();
  const press = ({ button, target }: PointerEvent): void => {
    isPressed = button === 0 && target instanceof Element && target.closest("button") !== null;
  };
  // The click comes right after it.
  const letGo = () => setTimeout(release);
  window.addEventListener("pointerdown", press, true);
  for (const name of ["pointerup", "pointercancel"]) window.addEventListener(name, letGo, true);
}

function release(): void {
  isPressed = false;
  if (isWaiting) requestAnimationFrame(drawNow);
}

function drawNow(): void {
  if (!isPressed) drawWaiting();
}

/** For what takes an entry back: a field is drawn anew only where it differs from what was drawn of it last. */
export function drawWaiting(): void {
  if (!isWaiting) return;
  isWaiting = false;
  draw();
}

export function redraw(): void {
  if (isWaiting) return;
  isWaiting = true;
  requestAnimationFrame(drawNow);
}
