import { createHash } from "node:crypto";

interface PageParts {
  script: string;
  styles: string;
  /** What the page may do, by the source of the one script that stands in it. */
  policy(script: string): readonly string[];
}

/** With one letter beyond ASCII, the browser takes twice the room and time for the whole page. */
const asciiScript = (script: string): string =>
  script.replace(/[^\0-\x7f]/g, (unit) => `\\u${unit.charCodeAt(0).toString(16).padStart(4, "0")}`);
const asciiMarkup = (markup: string): string =>
  markup.replace(/[^\0-\x7f]/gu, (letter) => `&#${letter.codePointAt(0)};`);

/** Puts script and style into the page itself: fetched apart, they would cost a tenth of the start-up time. */
export function onePage(page: string, { script: written, styles, policy }: PageParts): string {
  const script = asciiScript(written);
  const source = `'sha256-${createHash("sha256").update(script).digest("base64")}'`;
  const parts: [place: RegExp, part: string][] = [
    [/<link rel="stylesheet" href="[^"]+">/, `<style>${styles}</style>`],
    // Nothing is drawn before it has run: it knows the language, and what is open.
    [
      /<script type="module" src="[^"]+"><\/script>/,
      `<script type="module" blocking="render">${script}</script>`,
    ],
    [
      /<meta charset="utf-8">/,
      `<meta charset="utf-8"><meta http-equiv="Content-Security-Policy" content="${policy(source).join("; ")}">`,
    ],
  ];
  return parts.reduce((filled, [place, part]) => {
    if (!place.test(filled)) throw new Error(`The page lacks ${place}`);
    // As a function: a text could hold "$&" and its like.
    return filled.replace(place, () => part);
  }, asciiMarkup(page));
}
