import { elementGroup } from "../elements.ts";
import { readStored, store } from "../kept/page_storage.ts";
import { holdNotices, isSameVisit } from "../notices/notices.ts";

const DISMISSED_KEY = "zorv.bootWelcome.dismissed.v2";

/** As long as the style sheet takes to fade it. */
const FADE_MS = 280;

const { app, zorvBootSplash, bootWelcomeDontShow, bootWelcomeCloseBtn } = elementGroup({
  app: "div",
  zorvBootSplash: "div",
  bootWelcomeDontShow: "input",
  bootWelcomeCloseBtn: "button",
});

let tellGone = () => {};
const gone = new Promise<void>((resolve) => {
  tellGone = resolve;
});

const isSkipped = (): boolean =>
  isSameVisit ||
  new URLSearchParams(location.search).get("nosplash") === "1" ||
  location.hash === "#nosplash";

function close(): void {
  zorvBootSplash.classList.add("is-done");
  app.inert = false;
  setTimeout(() => {
    zorvBootSplash.remove();
    tellGone();
  }, FADE_MS);
}

function closeByUser(): void {
  if (zorvBootSplash.classList.contains("is-done")) return;
  if (bootWelcomeDontShow.checked) store(DISMISSED_KEY, "1");
  close();
}

export function wireWelcome(): void {
  bootWelcomeCloseBtn.addEventListener("click", closeByUser);
  const onKey = ({ key }: KeyboardEvent) => {
    if (key === "Escape") closeByUser();
  };
  document.addEventListener("keydown", onKey);
  gone.then(() => document.removeEventListener("keydown", onKey));
  // So that Enter is enough. Now it would cost a layout of its own.
  requestAnimationFrame(() => bootWelcomeCloseBtn.focus());
  holdNotices(gone);
  // Whoever has seen enough of it need not wait for the game's first answer either.
  if (isSkipped() || readStored(DISMISSED_KEY) === "1") close();
}

/** Settles when nothing covers the page any more. */
export const runBootSplash = (): Promise<void> => gone;
