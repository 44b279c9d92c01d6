import { supportPage } from "../../../publisher.json";
import { messageOf } from "../../shared/errors.ts";
import { appendActivity } from "../activity/activity_log.ts";
import { onClick } from "../controls/clicks.ts";
import { setLine } from "../controls/lines.ts";
import { elementGroup } from "../elements.ts";

/** The example domain is reserved, and belongs to nobody: whoever publishes the application puts theirs in. */
const SITE = "https://example.com/garv";
export const DONATIONS = `${SITE}/donate`;
/** Where players help each other. */
export const SUPPORT_CHAT = supportPage;

/** Where each control leads, by its id. */
const LINKS: Readonly<Record<string, string>> = {
  garvPoweredMark: SITE,
  developmentSupportBtn: DONATIONS,
  streamlabsBtn: DONATIONS,
  ternwickdaleSiteBtn: SITE,
  qebToolsBtn: `${SITE}/tools`,
  twitchBtn: `${SITE}/twitch`,
  youtubeBtn: `${SITE}/youtube`,
  discordSupportBtn: SUPPORT_CHAT,
  bootWelcomeDiscordBtn: SUPPORT_CHAT,
  bootWelcomeTipBtn: DONATIONS,
  brevaneKofiBtn: `${SITE}/editor-author`,
};

const { linkTrouble } = elementGroup({ linkTrouble: "p" });

/** Links stand everywhere, mostly where there is no room for more words. */
function tellTrouble(text: string): void {
  appendActivity(text);
  setLine(linkTrouble, text, "bad");
  linkTrouble.showPopover();
}

/** Opens a page in the user's own browser; ours shows the application alone. */
export async function openLink(address: string): Promise<void> {
  try {
    if (!(await zorv.openExternal(address))) tellTrouble(`This link can't be opened: ${address}`);
  } catch (error) {
    tellTrouble(messageOf(error));
  }
}

export function wireLinks(): void {
  const controls = Object.keys(LINKS).map((id) => `#${id}`);
  onClick(controls.join(), ({ id }) => openLink(LINKS[id] ?? ""));
  // The middle button would open a bare window of the browser that shows this page.
  document.addEventListener("auxclick", (event) => {
    if (event.target instanceof Element && event.target.closest("a[href]")) event.preventDefault();
  });
  onClick("a[data-credit-link]", (link, event) => {
    event.preventDefault();
    return openLink((link as HTMLAnchorElement).href);
  });
}
