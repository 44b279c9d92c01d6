import { readFileSync } from "node:fs";
import { join } from "node:path";
import { parseJsonText } from "../../shared/json_text.ts";

/** What only whoever publishes the application can know. */
export interface Publisher {
  /** Pages for people. */
  homePage: string;
  donationPage: string;
  twitchPage: string;
  youtubePage: string;
  /** Tools of others, for the same game. */
  toolsPage: string;
  /** Where players thank whoever has made the Tarv Editor. */
  editorAuthorPage: string;
  downloadPage: string;
  supportPage: string;
  /** Where the phone's application is to be had. */
  phonePage: string;

  /** The SDK manager's own release, which also ships with the application. */
  sdkArchive: string;
  sdkArchiveSha256: string;
  sdkProject: string;
  sdkLicense: string;
  sdkGuide: string;

  /** The one dashboard that ours may set aside for as long as we run. */
  competingDashboardSha256: string;
  /** What earlier releases have put into the game's folder, by file: a release that changes one adds the old one. */
  earlierQuillarnSha256: Readonly<Record<string, readonly string[]>>;
  /** The same of the mod file, the dashboard and the dashboard's mod. */
  earlierGameFilesSha256: Readonly<Record<"sdk" | "pak" | "companion", readonly string[]>>;
}

/** It ships beside `services.json`. */
export const readPublisher = (resources: string): Publisher =>
  parseJsonText(readFileSync(join(resources, "publisher.json"), "utf8")) as Publisher;
