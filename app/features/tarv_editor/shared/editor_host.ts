/** Where the editor's page comes from. */

import { forPageAndPhone, type PageMethods } from "../../../shared/page_api.ts";

/** The page's own; the host passes what is asked of it on to the editor's process. */
export const EDITOR_ORIGIN = "https://editor.zorv.localhost";

/** What the editor's process answers beside its page. A phone may ask for just these. */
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
  /** Its process runs; without one there is the bare page. */
  hosted: boolean;
  message: string;
}

export const editorHostOperations = {
  /** Starts the editor's process, unless it runs. */
  tarvEditorUrl: forPageAndPhone<[], EditorAddress>(),
};

declare global {
  interface ZorvApi extends PageMethods<typeof editorHostOperations> {}
}
