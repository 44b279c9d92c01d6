/**
 * For whoever works with the keys, a list with `data-one-stop` is one stop, however long it is. He comes to the item where
 * he was last, and the arrows lead from there to the others. Tab goes through what the item itself offers, then on.
 */

const LIST = "[data-one-stop]";
const CONTROLS = "a[href], summary, :is(button, input, select, textarea):enabled";

/** What the item is clicked by. */
const mainOf = (item: Element): HTMLElement | null =>
  item.querySelector<HTMLElement>(":scope > button:enabled") ?? item.querySelector<HTMLElement>(CONTROLS);

/** Headings and empty places are passed. */
const itemsOf = (list: Element): Element[] => [...list.children].filter((item) => mainOf(item));

const isMarked = (item: Element): boolean =>
  item.querySelector(":scope > :is([aria-current=true], [aria-pressed=true])") !== null;

function controlsOf(item: Element): HTMLElement[] {
  const main = mainOf(item);
  const isThere = (control: HTMLElement) =>
    control !== main && control.checkVisibility({ visibilityProperty: true });
  return [...(main ? [main] : []), ...[...item.querySelectorAll<HTMLElement>(CONTROLS)].filter(isThere)];
}

interface Place {
  list: Element;
  item: Element;
}

function placeOf(target: EventTarget | null): Place | undefined {
  const list = target instanceof Element && target.closest(LIST);
  const item = list && [...list.children].find((child) => child.contains(target as Element));
  return item ? { list, item } : undefined;
}

/** How far it is from one item to another in the direction of the key. */
const WAYS: Readonly<Record<string, (from: DOMRect, to: DOMRect) => number>> = {
  ArrowDown: (from, to) => to.top - from.bottom,
  ArrowUp: (from, to) => from.top - to.bottom,
  ArrowRight: (from, to) => to.left - from.right,
  ArrowLeft: (from, to) => from.left - to.right,
};

const isBeside = (one: DOMRect, other: DOMRect): boolean => one.top < other.bottom && other.top < one.bottom;

/** As the player sees them: tiles may be laid in rows or in columns. */
function neighbour(key: string, item: Element, items: readonly Element[]): Element | undefined {
  const from = item.getBoundingClientRect();
  const isSideways = key === "ArrowLeft" || key === "ArrowRight";
  const [nearest] = items
    .map((other) => {
      const at = other.getBoundingClientRect();
      // Places are in fractions of a pixel.
      return {
        other,
        at,
        way: Math.round(WAYS[key]?.(from, at) ?? -1),
        aside: Math.abs(at.left - from.left),
      };
    })
    .filter(({ at, way }) => way >= 0 && (!isSideways || isBeside(at, from)))
    .sort((one, two) => one.way - two.way || one.aside - two.aside);
  return nearest?.other;
}

/** Of a long list, only what is in sight is there. */
function goToEnd(list: Element, place: 0 | -1): void {
  const scrolled = list.closest(".long-list");
  scrolled?.scrollTo(0, place && scrolled.scrollHeight);
  const go = () => focusOn(itemsOf(list).at(place));
  // By then the list has heard of it.
  if (scrolled) requestAnimationFrame(go);
  else go();
}

/** On a busy computer, keys come faster than a long list hears how far it has been scrolled. */
const drawWhatIsScrolled = (list: Element): boolean =>
  list.closest(".long-list")?.dispatchEvent(new Event("scroll")) ?? false;

const focusOn = (item: Element | undefined): void => (item && mainOf(item))?.focus();

/** While the browser moves the focus by itself. */
let isTabbing = false;

/** What it passes then. */
let passed: readonly HTMLElement[] = [];

function pass(elements: readonly HTMLElement[]): void {
  for (const element of passed) element.inert = false;
  passed = elements;
  for (const element of passed) element.inert = true;
}

function goOn(event: KeyboardEvent, { list, item }: Place): void {
  const controls = controlsOf(item);
  const at = controls.indexOf(event.target as HTMLElement);
  const next = at < 0 ? undefined : controls[at + (event.shiftKey ? -1 : 1)];
  if (next) {
    event.preventDefault();
    next.focus();
    return;
  }
  const others = [...list.children].filter((other) => other !== item) as HTMLElement[];
  pass([...others, ...controls.toSpliced(at, 1)]);
  setTimeout(pass, 0, []);
}

function move(event: KeyboardEvent, { list, item }: Place): void {
  const { key } = event;
  if (key === "Home" || key === "End") goToEnd(list, key === "Home" ? 0 : -1);
  else if (WAYS[key]) {
    const next = () => neighbour(key, item, itemsOf(list));
    focusOn(next() ?? (drawWhatIsScrolled(list) ? next() : undefined));
  } else return;
  event.preventDefault();
}

function take(event: KeyboardEvent): void {
  // On a busy computer, the next key comes before any timer.
  pass([]);
  if (event.ctrlKey || event.altKey || event.metaKey) return;
  const place = placeOf(event.target);
  if (event.key !== "Tab") {
    if (place) move(event, place);
    return;
  }
  isTabbing = true;
  setTimeout(() => {
    isTabbing = false;
  });
  if (place) goOn(event, place);
}

export function wireListKeys(): void {
  const last = new WeakMap<Element, Element>();
  // Cards keep keys to themselves.
  window.addEventListener("keydown", take, true);
  window.addEventListener("focusin", ({ target, relatedTarget }) => {
    const { list, item } = placeOf(target) ?? {};
    if (!list || !item) return;
    const isNew = isTabbing && !list.contains(relatedTarget as Element | null);
    const items = isNew ? itemsOf(list) : [];
    const known = items.find((other) => other === last.get(list)) ?? items.find(isMarked) ?? items[0] ?? item;
    last.set(list, isNew ? known : item);
    if (isNew) focusOn(known);
  });
}
