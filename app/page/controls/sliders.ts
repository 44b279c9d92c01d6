const isSlider = (target: EventTarget | null): target is HTMLInputElement =>
  target instanceof HTMLInputElement && target.type === "range";

/**
 * A finger that comes down on a slider may only want to scroll. The browser moves the slider at once all the same, and
 * then takes the finger away from it: it goes back to where it was.
 */
export function wireSliders(): void {
  let value = "";
  const press = ({ target }: Event): void => {
    if (isSlider(target)) value = target.value;
  };
  const takeBack = ({ target }: Event): void => {
    if (!isSlider(target) || target.value === value) return;
    target.value = value;
    target.dispatchEvent(new Event("input", { bubbles: true }));
  };
  window.addEventListener("pointerdown", press, true);
  window.addEventListener("pointercancel", takeBack, true);
}
