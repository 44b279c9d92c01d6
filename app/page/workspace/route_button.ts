import { html, type TemplateResult } from "lit-html";

/** Opens a page of the workspace; the same kind stands in the sidebar, on Home and in panels. */
export const routeButton = (label: string | TemplateResult, tab: string, section = "") =>
  html`<button data-workspace-tab=${tab} data-workspace-section=${section}>${label}</button>`;
