/** For whoever has put the notice off: what there is to do stands above the boosts of the classic layout. */

import { html, render } from "lit-html";
import { elementGroup } from "../../../page/elements.ts";
import { updateNoticeInfo } from "./update_notice.ts";
import { versionState } from "./versions.ts";
import { waysOn } from "./ways_on.ts";

const { boostUpdateNotice } = elementGroup({ boostUpdateNotice: "section?" });

export function drawBanner(): void {
  const { versionInfo, latestUpdateState } = versionState;
  const notice = versionInfo && latestUpdateState && updateNoticeInfo(versionInfo, latestUpdateState);
  if (!boostUpdateNotice) return;
  boostUpdateNotice.hidden = !notice;
  if (!notice) return;
  boostUpdateNotice.dataset.kind = notice.kind;
  render(
    html`
      <h2 id="boostUpdateTitle">${notice.title}</h2>
      <p id="boostUpdateMessage">${notice.message}</p>
      <div class="row">
        ${waysOn(notice).map(({ id, text, press }) => html`<button id="boostUpdate${id}Btn" @click=${press}>${text}</button>`)}
      </div>`,
    boostUpdateNotice,
  );
}
