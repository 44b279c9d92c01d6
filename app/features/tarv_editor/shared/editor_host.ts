/** Where the editor's page comes from; the publisher's own serves its page itself. */

import { forPageAndPhone, forPageOnly, type PageMethods } from "../../../shared/page_api.ts";

/** The page's own, which the host answers. */
export const EDITOR_ORIGIN = "https://editor.zorv.localhost";

/** What is answered there beside the page. A phone may ask for just these. */
export const editorRoutes = {
  "/zorv/status": "GET",
  "/LegitItems/nexus_data_proxy.php": "GET",
  "/api.php": "POST",
  "/blcrypt/api.php": "POST",
  "/zorv/target": "POST",
  "/zorv/deliver": "POST",
} as const;

interface EditorAddress {
  ok: boolean;
  url: string;
  /** Items can be read; otherwise the page can do little. */
  hosted: boolean;
  message: string;
  /** The page is the publisher's own, which does not have the views of ours. */
  isPublishers?: boolean;
}

export const editorHostOperations = {
  /** Also has start what reads items. Only whoever waits for that hears for certain whether it has failed. */
  tarvEditorUrl: forPageAndPhone<[waits?: boolean], EditorAddress>(),
  /** Whether the game may write over the player's save. One that is known to be silent is not asked again. */
  tarvEditorGameState: forPageOnly<[isSilent?: boolean], { ok: true; isPlaying: boolean }>(),
};

declare global {
  interface ZorvApi extends PageMethods<typeof editorHostOperations> {}
}
