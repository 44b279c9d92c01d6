import { html } from "lit-html";
import { icon } from "../workspace/icons.ts";
import type { DockItem } from "./arrangement.ts";

const MOVE = "Drag to move";

const tabs = ({ panels, active }: DockItem, titleOf: (panel: string) => string) => html`
  <div class="zorv-stack-tabs zorv-panel-handle" role="tablist" data-zorv-stack-tablist>
    ${panels.map(
      (panel) =>
        html`<button role="tab" class="zorv-stack-tab" data-panel-id=${panel} aria-selected=${panel === active} title="Click to switch · drag to detach">${titleOf(panel)}</button>`,
    )}
  </div>
`;

/** The bar by which the player moves a panel, folds it up or puts it away. */
export const panelHeader = (item: DockItem, panel: string, titleOf: (panel: string) => string) => html`
  <button class="zorv-panel-handle zorv-panel-grip" title=${MOVE} aria-label=${MOVE}>${icon("grip")}</button>
  ${
    item.panels.length > 1
      ? tabs(item, titleOf)
      : html`<span class="zorv-panel-handle zorv-panel-title" title=${MOVE}>${titleOf(panel)}</span>`
  }
  <span class="zorv-panel-actions">
    ${
      item.panels.length > 1
        ? html`<button class="zorv-stack-pop" title="Pop active tab into its own panel" aria-label="Pop active tab into its own panel">${icon("pop")}</button>`
        : ""
    }
    <button class="zorv-panel-collapse" title="Collapse / expand" aria-label="Collapse or expand" aria-expanded=${!item.collapsed}>${icon("fold")}</button>
    <button class="zorv-panel-hide" title="Hide panel — restore from Panels menu" aria-label="Hide panel">${icon("close")}</button>
  </span>
`;
