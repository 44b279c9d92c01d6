import { html } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { hide, show } from "./arrangement.ts";
import type { TabLayout } from "./tab_layout.ts";
import { showLayoutToast } from "./toast.ts";

let hasHidden = false;

export function hidePanel(layout: TabLayout, panel: string): void {
  const takeBack = layout.remember();
  layout.change((seen) => hide(seen, panel));
  if (hasHidden) return;
  hasHidden = true;
  showLayoutToast("Panel hidden — restore from the Panels menu (or View → Panels).", takeBack);
}

export function showPanel(layout: TabLayout, panel: string): void {
  layout.change((seen) => show(seen, panel, layout.sizeOf(panel)));
  layout.holderOf(panel)?.scrollIntoView({ block: "nearest" });
}

/** All panels of the tab: the ticked ones show, also where another one of their stack is in front. */
export const panelList = (layout: TabLayout) =>
  layout.panels.map(
    (panel) => html`
      <label class="check zorv-panels-menu-item">
        <input type="checkbox" .checked=${live(layout.shows(panel))} @change=${({ target }: Event) => {
          const isShown = (target as HTMLInputElement).checked;
          (isShown ? showPanel : hidePanel)(layout, panel);
        }}>
        ${layout.titleOf(panel)}
      </label>
    `,
  );
