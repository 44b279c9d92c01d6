/** A card's picture is small where it stands. This shows it large beside there: for a look, or to stay. */

import {
  createPopout,
  drawPopout,
  type PopoutControls,
  type PreviewedCard,
  placeBeside,
  popoutWidth,
} from "./card_popout.ts";
import { cardButton } from "./shown_card.ts";

/** Who only passes over a picture wants nothing of it. */
const REST_MS = 220;
/** Enough to get from the picture to what has opened. */
const LEAVE_MS = 120;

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

const cards = new WeakMap<HTMLElement, PreviewedCard>();

const buttonOf = ({ host }: PreviewedCard) =>
  host.querySelector<HTMLButtonElement>(":scope > .item-card-view-button");

const isThere = (card: PreviewedCard): boolean =>
  card.host.isConnected && buttonOf(card) !== null && cards.get(card.host)?.entry === card.entry;

/** After a host has been filled. Its picture may come later, or never: what is known of the item can be read before. */
export function attachCardPreview(card: PreviewedCard): void {
  const { host } = card;
  cards.set(host, card);
  // A picture that comes below a resting pointer is entered as well: the player wants it once he moves.
  host.onpointerover = ({ pointerType, target }) => {
    host.onpointermove = null;
    if (pointerType === "touch") return;
    // In a list, the button lies on the picture, and may be as large.
    const isBeside = target instanceof Element && target.closest("button, .item-card-caption") !== null;
    if (isBeside && !host.closest(".art")) return leave();
    host.onpointermove = () => {
      host.onpointermove = null;
      soon(REST_MS, () => openCardPreview(card, false));
    };
  };
  host.onpointerleave = leave;
  const button = cardButton("View card", () => openCardPreview(card, true));
  button.classList.add("item-card-view-button");
  button.ariaHasPopup = "dialog";
  button.ariaExpanded = "false";
  host.append(button);
}

function openCardPreview(card: PreviewedCard, stays: boolean): void {
  if (!isThere(card)) return;
  const isOpen = open?.card.host === card.host;
  if (open?.controls && (!stays || isOpen)) return;
  if (isOpen && !stays) return;
  closeCardPreview();

  const controls = stays ? { close: () => closeCardPreview(true) } : undefined;
  const panel = createPopout(controls);
  open = { card, panel, controls, end: new AbortController() };
  drawPopout(panel, card, controls);
  // Behind an open dialog, nothing could be pressed.
  (card.host.closest("dialog") ?? document.body).append(panel);
  panel.showPopover();
  place(open);
  watch(open);
  if (!controls) return;
  const button = buttonOf(card);
  if (button) button.ariaExpanded = "true";
  panel.querySelector<HTMLElement>("[data-close]")?.focus();
}

function place({ card, panel }: Popout): void {
  const size = { width: innerWidth, height: innerHeight };
  panel.style.width = `${popoutWidth(size)}px`;
  // Further down, it would have less than its height.
  panel.style.removeProperty("--top");
  // Of the picture, a page may show a part alone.
  const { left, top } = placeBeside(card.host.getBoundingClientRect(), panel.offsetHeight, size);
  panel.style.left = `${left}px`;
  panel.style.setProperty("--top", `${top}px`);
}

/** Whatever takes the card away takes the popout, too. */
function watch(popout: Popout): void {
  const { card, panel, controls } = popout;
  const { signal } = popout.end;
  const placeNow = () => card.host.getBoundingClientRect().top;
  const placeThen = placeNow();
  const isOutside = ({ target }: Event): boolean =>
    target instanceof Node && ![panel, card.host].some((own) => own.contains(target));
  /** The game may have asked something since. */
  const isBehindDialog = (): boolean =>
    [...document.querySelectorAll("dialog:modal")].at(-1)?.contains(panel) === false;
  const closeIf = (isOver: boolean): void => {
    if (isOver) closeCardPreview();
  };
  const hear = <Type extends keyof WindowEventMap>(type: Type, take: (event: WindowEventMap[Type]) => void) =>
    window.addEventListener(type, take, { signal, capture: true });

  hear("resize", () => closeIf(true));
  // Something else on the page may scroll by itself.
  hear("scroll", () => closeIf(placeNow() !== placeThen));
  hear("pointerdown", (event) => closeIf(isOutside(event)));
  // By the keys, the player has gone on to what it may cover. A dialog gets the focus itself by a click on a mere text.
  hear("focusin", (event) => {
    const isAround = event.target instanceof Node && event.target.contains(panel);
    closeIf(isOutside(event) && !isAround && !isBehindDialog());
  });
  hear("keydown", (event) => {
    if (event.key !== "Escape" || isBehindDialog()) return;
    // It closes nothing else with it.
    event.preventDefault();
    event.stopPropagation();
    closeCardPreview(true);
  });
  const changes = new MutationObserver(() => {
    if (!isThere(card)) return closeCardPreview();
    drawPopout(panel, card, controls);
    // What has come since may need more room. Nothing moves under the hand that zooms.
    if (!panel.style.getPropertyValue("--zoom")) place(popout);
  });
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
