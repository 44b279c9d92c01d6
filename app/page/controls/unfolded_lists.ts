import { chooseIn } from "./list_segments.ts";

/** Browsers before 133 only tell what has the focus, and a list keeps that after the choice. */
const UNFOLDED = globalThis.CSS?.supports("selector(:open)") ? ":open" : ":focus";

/** The player sees its choices, and has not chosen yet. */
export const isUnfolded = (list: HTMLSelectElement): boolean => list.matches(UNFOLDED);

/**
 * Whoever leaves an unfolded list by Escape wants nothing of it, but by then the browser has chosen what he had moved to.
 * It keeps the key to itself: the page only hears that it is let go. Where more follows from a choice than that it stands
 * there, the list hears "cancel", and takes it back itself.
 */
export function wireUnfoldedLists(): void {
  /** As it was before it was unfolded. */
  let last: { list: HTMLSelectElement; value: string } | undefined;
  let hasChosen = false;

  const note = ({ target }: Event): void => {
    last = target instanceof HTMLSelectElement ? { list: target, value: target.value } : undefined;
    hasChosen = false;
  };
  const choose = ({ target }: Event): void => {
    hasChosen = target === last?.list;
  };
  const leave = ({ key }: KeyboardEvent): void => {
    if (key !== "Escape" || !last || !hasChosen) return;
    const { list, value } = last;
    hasChosen = false;
    if (!list.dispatchEvent(new Event("cancel", { cancelable: true }))) return;
    // A player may have gone meanwhile.
    if (Array.from(list.options).some((option) => option.value === value)) chooseIn(list, value);
  };
  for (const type of ["mousedown", "keydown"]) window.addEventListener(type, note, true);
  window.addEventListener("change", choose, true);
  window.addEventListener("keyup", leave, true);
}
