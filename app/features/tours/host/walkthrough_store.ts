import { handlersOf } from "../../../host/operation_registry.ts";
import { profileStore } from "../../../host/profile_stores/profile_store.ts";
import { fileWith, storedFlag, storedText, writtenAt } from "../../../host/profile_stores/stored_fields.ts";
import { recordOf } from "../../../shared/loose_values.ts";
import { type WalkthroughSettings, walkthroughSettingsOperations } from "../shared/walkthrough_settings.ts";

export const WALKTHROUGH_FILENAME = "walkthrough_settings.json";
const WALKTHROUGH_VERSION = 1;

const emptyWalkthroughSettings = (): WalkthroughSettings => ({
  version: WALKTHROUGH_VERSION,
  dismissed: false,
  appVersion: "",
  dontShowAgain: false,
  updated_at: "",
});

export function normalizeWalkthroughSettingsPayload(payload: unknown, now: Date) {
  const fields = recordOf(payload);
  const data: WalkthroughSettings = {
    version: WALKTHROUGH_VERSION,
    dismissed: storedFlag(fields.dismissed),
    appVersion: storedText(fields.appVersion).trim(),
    dontShowAgain: storedFlag(fields.dontShowAgain ?? fields.dont_show_again),
    updated_at: writtenAt(fields, now),
  };
  return { data, warnings: [] };
}

const UNREADABLE = "Failed to read walkthrough settings: ";

const store = profileStore<WalkthroughSettings>(WALKTHROUGH_FILENAME, {
  empty: emptyWalkthroughSettings,
  recognizes: fileWith({
    dismissed: () => true,
    appVersion: () => true,
    dontShowAgain: () => true,
    dont_show_again: () => true,
  }),
  normalize: normalizeWalkthroughSettingsPayload,
  emptyWarning: "Walkthrough settings empty; started clean.",
  malformedWarning: UNREADABLE,
});

export function walkthroughSettingsHandlers(profile: string) {
  const { load, change } = store.operations(profile);
  return handlersOf(walkthroughSettingsOperations, {
    /** A damaged file does not say that the player wants the tour: then the page goes by what it remembers. */
    async loadWalkthroughSettings(context) {
      const reply = await load(context);
      const message = reply.warnings.find((warning) => warning.startsWith(UNREADABLE));
      return message ? { ...reply, ok: false, message } : reply;
    },
    /** One choice, of which nothing can be out of date: a phone makes it without having read the last one. */
    saveWalkthroughSettings: (context, settings) =>
      change(context, () => normalizeWalkthroughSettingsPayload(settings, new Date()).data),
  });
}
