import { openFile, openLink } from "../desktop/system/open_link.ts";
import { linkOperations } from "../shared/links.ts";
import { handlersOf } from "./operation_registry.ts";

/** Links come from players and catalogs: other schemes would start programs, or open files of this machine. */
function webAddress(text: unknown): string | undefined {
  try {
    const { protocol, href } = new URL(String(text));
    return protocol === "https:" || protocol === "http:" ? href : undefined;
  } catch {
    return undefined;
  }
}

export const linkHandlers = (licenses: string, desktop = { openFile, openLink }) =>
  handlersOf(linkOperations, {
    async openExternal(_context, url) {
      const address = webAddress(url);
      if (address) await desktop.openLink(address);
      return address !== undefined;
    },

    async openLicenses() {
      await desktop.openFile(licenses);
      return { ok: true };
    },
  });
