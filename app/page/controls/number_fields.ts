/**
 * Numbers are typed as the page's language writes them. The browser goes by a language of its own: without its help,
 * "0,5" may become 5, and "5.000" is five. Whatever that is, it takes a point for the decimal sign.
 */

/** Between the thousands: a point in German. Some languages have none that anybody types. */
const signOfThousands = (): string | undefined =>
  new Intl.NumberFormat(document.documentElement.lang)
    .formatToParts(10_000)
    .find(({ type }) => type === "group")?.value;

/** "1.234,5" as "1234.5". A sign that stands alone is between thousands only before three digits. */
export function withPoint(text: string, ofThousands: string | undefined): string {
  const signs = text.match(/[.,]/g) ?? [];
  const last = signs.at(-1) ?? "";
  const isGrouped = last === ofThousands && /^\D*[1-9]\d*[.,]\d{3}\D*$/.test(text);
  const hasDecimals = new Set(signs).size > 1 || (signs.length === 1 && !isGrouped);
  const decimal = hasDecimals ? text.lastIndexOf(last) : -1;
  return text.replace(/[.,]/g, (_sign, at) => (at === decimal ? "." : "")).replace(/[\u2212\u2013]/g, "-");
}

const isNumberField = (target: EventTarget | null): target is HTMLInputElement =>
  target instanceof HTMLInputElement && target.type === "number";

export function wireNumberFields(): void {
  /** What the point in the field was typed as, since the player came to it. */
  let sign = "";

  document.addEventListener("focusin", () => {
    sign = "";
  });
  document.addEventListener("beforeinput", (event) => {
    const { target, data, cancelable } = event;
    // What an input method composes comes all the same: it would stand there twice.
    if (!cancelable || !isNumberField(target) || !data || !/[.,\u2212\u2013]/.test(data)) return;
    const isTyped = /^[.,]$/.test(data);
    sign = isTyped ? data : "";
    event.preventDefault();
    // Nothing else writes to where the player is in such a field.
    document.execCommand("insertText", false, isTyped ? "." : withPoint(data, signOfThousands()));
  });
  /** Only its last digit tells that "5.000" is not five. Whoever reads the field hears of it later. */
  const joinThousands = ({ target }: Event): void => {
    if (!sign || !isNumberField(target)) return;
    const number = withPoint(target.value.replace(".", sign), signOfThousands());
    if (number !== target.value) target.value = number;
  };
  window.addEventListener("input", joinThousands, { capture: true });
}
