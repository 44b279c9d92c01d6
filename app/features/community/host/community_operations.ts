import type { Browser } from "../../../desktop/browser.ts";
import { handlersOf } from "../../../host/operation_registry.ts";
import { messageOf } from "../../../shared/errors.ts";
import { type CommunityPayload, communityOperations } from "../shared/community_calls.ts";
import type { CommunityClient, CommunityClientSettings } from "./community_client.ts";
import type { createDeveloperPortal } from "./developer_portal.ts";

interface CommunityLibrarySettings extends CommunityClientSettings {
  /** Windows open without a screen. */
  headless: boolean;
  /** Hears of the one that shows the portal. */
  onBrowser(browser: Browser): void;
}

/** The community library. Its code comes with the first call: the start does without. */
export function createCommunityLibrary({ headless, onBrowser, ...settings }: CommunityLibrarySettings) {
  const { profile } = settings;
  let client: CommunityClient | undefined;
  let portal: ReturnType<typeof createDeveloperPortal> | undefined;

  async function getCommunityClient(): Promise<CommunityClient> {
    const { createCommunityClient } = await import("./community_client.ts");
    client ??= createCommunityClient(settings);
    return client;
  }

  return {
    handlers: handlersOf(communityOperations, {
      async communityFolders(context, operation, payload) {
        try {
          const client = await getCommunityClient();
          if (operation !== "import") return await client.dispatch(operation, payload);
          const { importCommunityFolder } = await import("./import_folder.ts");
          return await importCommunityFolder(profile, client, context, payload as CommunityPayload<"import">);
        } catch (error) {
          return { ok: false, message: messageOf(error) || "Community folders are unavailable." };
        }
      },
      async openDeveloperPortal() {
        const { endpoint } = await getCommunityClient();
        const { createDeveloperPortal } = await import("./developer_portal.ts");
        portal ??= createDeveloperPortal(profile, headless, onBrowser);
        return portal.open(endpoint).catch((error) => ({ ok: false, message: messageOf(error) }));
      },
    }),
    close: async () => portal?.close(),
  };
}
