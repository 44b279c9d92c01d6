/** How a run goes, or went: the same for every kind of it. */

import { html, nothing } from "lit-html";
import type { Outcome, Report, ReportLine } from "./report_rules.ts";

/** Read aloud, each step of a run would drown the rest: its end is told. */
export const outcomeOf = ({ text, isData, kind, progress, advice }: Outcome, hasEnded = true) => html`
  <p class="line ${kind}" role="status" aria-live=${hasEnded ? "polite" : "off"} ?data-i18n-skip=${isData}>${text}</p>
  ${
    progress
      ? html`<progress max=${progress.total} value=${progress.done} aria-label="Mission progress"></progress>
          <p class="quiet">${progress.text}</p>`
      : nothing
  }
  ${advice ? html`<p>${advice}</p>` : nothing}`;

export const detailsOf = ({ lists, notes, remarks = [] }: Report, hasEnded: boolean) => html`
  ${lists.map(
    ({ title, lines }) => html`<details ?open=${hasEnded}>
      <summary><span>${title}</span> <span>${lines.length}</span></summary>
      <ul class="mission-entries">${lines.map(lineOf)}</ul>
    </details>`,
  )}
  ${notes.map((note) => html`<p class="quiet">${note}</p>`)}
  ${remarksOf(remarks)}`;

export const remarksOf = (remarks: readonly string[]) =>
  remarks.map((remark) => html`<p class="quiet" data-i18n-skip>${remark}</p>`);

const lineOf = ({ title, state, reason, without }: ReportLine) => html`<li>
  <span data-i18n-skip>${title}</span>
  ${state ? html`<span class="quiet">${state}</span>` : nothing}
  ${reason ? html`<span class="quiet" data-i18n-skip>${reason}</span>` : nothing}
  ${without ? html`<span class="quiet">${`players without access: ${without}`}</span>` : nothing}
</li>`;
