/**
 * What the player has submitted from here. The site tells the link by which he may still change an entry only once, and
 * takes the same code again as a second entry.
 */

import { textElement } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { readStoredRecord, store } from "../../../page/kept/page_storage.ts";
import { recordOf, textOf } from "../../../shared/loose_values.ts";

const KEY = "zorv.codeSubmission.submitted";
const MOST = 20;

export interface SubmittedCode {
  code: string;
  name: string;
  /** Empty where the site has given none. */
  link: string;
  date: string;
  /** The site may have it or not: its answer was lost, or said neither. */
  isUnconfirmed: boolean;
}

const { qebSubmitSentFold, qebSubmitSentList } = elementGroup({
  qebSubmitSentFold: "details",
  qebSubmitSentList: "ul",
});

/** The newest first. */
function submittedCodes(): SubmittedCode[] {
  const { codes } = readStoredRecord(KEY);
  return (Array.isArray(codes) ? codes : []).map((entry) => {
    const { code, name, link, date, isUnconfirmed } = recordOf(entry);
    return {
      code: textOf(code),
      name: textOf(name),
      link: textOf(link),
      date: textOf(date),
      isUnconfirmed: isUnconfirmed === true,
    };
  });
}

export const lastCreator = (): string => textOf(readStoredRecord(KEY).creator);

export const submittedBefore = (code: string): SubmittedCode | undefined =>
  submittedCodes().find((submitted) => submitted.code === code);

export function rememberSubmitted(submitted: SubmittedCode, creator: string): void {
  // What was sent once more is no open question any longer.
  const settled = submittedCodes().filter(
    ({ code, isUnconfirmed }) => !isUnconfirmed || code !== submitted.code,
  );
  const codes = [submitted, ...settled].slice(0, MOST);
  store(KEY, JSON.stringify({ creator, codes }));
  drawSubmitted();
}

export function drawSubmitted(): void {
  const codes = submittedCodes();
  qebSubmitSentFold.hidden = codes.length === 0;
  qebSubmitSentList.replaceChildren(
    ...codes.map(({ name, link, date, isUnconfirmed }) => {
      const row = document.createElement("li");
      row.append(textElement("span", `${name}, ${new Date(date).toLocaleString()}`, true));
      if (link) row.append(" ", editLink(link));
      if (isUnconfirmed) row.append(" ", textElement("span", "The site has not confirmed it."));
      return row;
    }),
  );
}

/** What the site sends may be anything: only a web address can be clicked. */
export function editLink(address: string): HTMLElement {
  if (!/^https?:/i.test(address)) return textElement("span", address, true);
  const link = document.createElement("a");
  link.href = link.textContent = address;
  link.dataset.creditLink = "";
  link.dataset.i18nSkip = "";
  return link;
}
