/** A card's picture is small where it stands. This shows it large beside there: for a look, or to stay. */

import { cardButton } from "./card_button.ts";
import { createPopout, drawPopout, type PopoutControls } from "./card_popout.ts";
import { placeBeside, popoutWidth } from "./popout_place.ts";

/** Who only passes over a picture wants nothing of it. */
const REST_MS = 220;
/** Enough to get from the picture to what has opened. */
const LEAVE_MS = 120;

interface PreviewedCard {
  host: HTMLElement;
  serial: string;
  isFresh(): boolean;
  /** Makes the large card where that is no copy of a picture. */
  enlarged?(): HTMLElement;
}

interface Popout {
  card: PreviewedCard;
  panel: HTMLElement;
  /** Missing in one that only lasts while the pointer is there. */
  controls: PopoutControls | undefined;
  /** Ends whatever the popout listens to. */
  end: AbortController;
}

/** There is one on the page at most. */
let open: Popout | undefined;

let timer: number | undefined;
function soon(delay: number, run: () => void): void {
  clearTimeout(timer);
  timer = window.setTimeout(run, delay);
}
const stay = (): void => clearTimeout(timer);
const leave = (): void =>
  soon(LEAVE_MS, () => {
    if (!open?.controls) closeCardPreview();
  });

const pictureOf = ({ host }: PreviewedCard) => host.querySelector<HTMLElement>(":scope > :is(img, iframe)");
const buttonOf = ({ host }: PreviewedCard) =>
  host.querySelector<HTMLButtonElement>(":scope > .item-card-view-button");

/** Once for each picture that a card gets. */
export function attachCardPreview(card: PreviewedCard, picture: HTMLElement): void {
  // A picture that comes below a resting pointer is entered as well: the player wants it once he moves.
  picture.onpointerenter = ({ pointerType }) => {
    if (pointerType === "touch") return;
    picture.onpointermove = () => {
      picture.onpointermove = null;
      soon(REST_MS, () => openCardPreview(card, false));
    };
  };
  picture.onpointerleave = leave;
  if (open?.card === card) drawPopout(open.panel, picture, open.controls);
  if (buttonOf(card)) return;
  const button = cardButton("View card", () => openCardPreview(card, true));
  button.classList.add("item-card-view-button");
  button.ariaHasPopup = "dialog";
  button.ariaExpanded = "false";
  card.host.append(button);
}

function openCardPreview(card: PreviewedCard, stays: boolean): void {
  const picture = pictureOf(card);
  if (!picture || !card.isFresh()) return;
  if (open?.controls && (!stays || open.card === card)) return;
  if (open?.card === card && !stays) return;
  closeCardPreview();

  const controls = stays ? { serial: card.serial, close: () => closeCardPreview(true) } : undefined;
  const panel = createPopout(controls);
  open = { card, panel, controls, end: new AbortController() };
  drawPopout(panel, card.enlarged?.() ?? picture, controls);
  // Behind an open dialog, nothing could be pressed.
  (card.host.closest("dialog") ?? document.body).append(panel);
  const size = { width: innerWidth, height: innerHeight };
  panel.style.width = `${popoutWidth(size)}px`;
  panel.showPopover();
  // Of the picture, a page may show a part alone.
  const { left, top } = placeBeside(card.host.getBoundingClientRect(), panel.offsetHeight, size);
  panel.style.left = `${left}px`;
  panel.style.setProperty("--top", `${top}px`);
  watch(open);
  if (!controls) return;
  const button = buttonOf(card);
  if (button) button.ariaExpanded = "true";
  panel.querySelector<HTMLElement>("[data-close]")?.focus();
}

/** Whatever takes the picture away takes the popout, too. */
function watch({ card, panel, end: { signal } }: Popout): void {
  const placeNow = () => card.host.getBoundingClientRect().top;
  const place = placeNow();
  const isOutside = ({ target }: Event): boolean =>
    target instanceof Node && ![panel, buttonOf(card), pictureOf(card)].some((own) => own?.contains(target));
  const closeIf = (isOver: boolean): void => {
    if (isOver) closeCardPreview();
  };
  const hear = <Type extends keyof WindowEventMap>(type: Type, take: (event: WindowEventMap[Type]) => void) =>
    window.addEventListener(type, take, { signal, capture: true });

  hear("resize", () => closeIf(true));
  // Something else on the page may scroll by itself.
  hear("scroll", () => closeIf(placeNow() !== place));
  hear("pointerdown", (event) => closeIf(isOutside(event)));
  hear("keydown", (event) => {
    if (event.key !== "Escape") return;
    // It closes nothing else with it.
    event.preventDefault();
    event.stopPropagation();
    closeCardPreview(true);
  });
  const changes = new MutationObserver(() => closeIf(!card.isFresh() || !pictureOf(card)));
  changes.observe(document.body, { childList: true, subtree: true });
  signal.addEventListener("abort", () => changes.disconnect());
}

function closeCardPreview(givesFocusBack = false): void {
  if (!open) return;
  const { card, panel, controls, end } = open;
  open = undefined;
  stay();
  end.abort();
  panel.remove();
  const button = buttonOf(card);
  if (!button) return;
  button.ariaExpanded = "false";
  if (controls && givesFocusBack) button.focus();
}
