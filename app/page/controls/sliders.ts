const isSlider = (target: EventTarget | null): target is HTMLInputElement =>
  target instanceof HTMLInputElement && target.type === "range";

interface Touched {
  slider: HTMLInputElement;
  /** Where it was before. */
  value: string;
  isMoved: boolean;
}

/**
 * A finger that comes down on a slider may only want to scroll. The browser moves the slider at once all the same, and
 * then takes the finger away from it. So nobody hears of that move before the finger slides on or lets go: else the
 * slider goes back to where it was.
 */
export function wireSliders(): void {
  let touched: Touched | undefined;
  const press = ({ target, pointerType }: PointerEvent): void => {
    const isTouched = pointerType !== "mouse" && isSlider(target);
    touched = isTouched ? { slider: target, value: target.value, isMoved: false } : undefined;
  };
  const hold = (event: Event): void => {
    if (!touched) return;
    if (touched.isMoved) {
      touched = undefined;
      return;
    }
    touched.isMoved = true;
    event.stopImmediatePropagation();
  };
  const letGo = (): void => {
    const { slider, isMoved } = touched ?? {};
    touched = undefined;
    if (isMoved) slider?.dispatchEvent(new Event("input", { bubbles: true }));
  };
  const takeBack = (): void => {
    if (touched) touched.slider.value = touched.value;
    touched = undefined;
  };
  window.addEventListener("pointerdown", press, true);
  window.addEventListener("input", hold, true);
  window.addEventListener("pointerup", letGo, true);
  window.addEventListener("pointercancel", takeBack, true);
}
