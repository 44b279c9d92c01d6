import {
  donationPage,
  editorAuthorPage,
  homePage,
  supportPage,
  toolsPage,
  twitchPage,
  youtubePage,
} from "../../../publisher.json";
import { messageOf } from "../../shared/errors.ts";
import { type HostRequest, wireHostRequests } from "../actions/host_requests.ts";
import { appendActivity } from "../activity/activity_log.ts";
import { onClick } from "../controls/clicks.ts";
import { setLine } from "../controls/lines.ts";
import { elementGroup } from "../elements.ts";

const DONATIONS = donationPage;
/** Where players help each other. */
export const SUPPORT_CHAT = supportPage;

/** Where each control leads, by its id. */
const LINKS: Readonly<Record<string, string>> = {
  garvPoweredMark: homePage,
  developmentSupportBtn: DONATIONS,
  streamlabsBtn: DONATIONS,
  ternwickdaleSiteBtn: homePage,
  qebToolsBtn: toolsPage,
  twitchBtn: twitchPage,
  youtubeBtn: youtubePage,
  discordSupportBtn: SUPPORT_CHAT,
  bootWelcomeDiscordBtn: SUPPORT_CHAT,
  bootWelcomeTipBtn: DONATIONS,
  brevaneKofiBtn: editorAuthorPage,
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

const licenses: HostRequest = {
  button: "#licensesBtn",
  begins: "Opening the licenses…",
  ask: () => zorv.openLicenses(),
  done: "The licenses are open in another window.",
};

export function wireLinks(): void {
  wireHostRequests([licenses]);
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
