import { html, type TemplateResult } from "lit-html";
import type { WorkspaceRoute } from "./routes.ts";

/** Opens a page of the workspace; the same kind stands in the sidebar, on Home and in panels. */
export const routeButton = (label: string | TemplateResult, tab: string, section = "") =>
  html`<button data-workspace-tab=${tab} data-workspace-section=${section}>${label}</button>`;

export const routeButtons = (routes: readonly WorkspaceRoute[]) =>
  routes.map(({ label, tab, section }) => routeButton(label, tab, section));
