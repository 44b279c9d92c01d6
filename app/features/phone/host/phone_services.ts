import { isIP } from "node:net";
import type { BridgeCallers } from "../../../host/bridge/bridge_callers.ts";
import type { HostCore } from "../../../host/core.ts";
import { phoneId } from "../../../host/operation_registry.ts";
import { recordOf } from "../../../shared/loose_values.ts";
import { bookmarksFilePath, readBookmarks } from "../../saved_items/host/index.ts";
import type { SerialBookmark } from "../../saved_items/shared/index.ts";
import { savesForPhone, type tarvEditor } from "../../tarv_editor/host/index.ts";
import type { PhoneDesktopReply } from "../shared/desktop_api.ts";
import { createMobileDesktopApi } from "./desktop_api/desktop_api.ts";
import { isPhoneId } from "./desktop_api/limits.ts";
import { createMobileDesktopFiles } from "./save_folder_browser.ts";

/** What answers a paired phone, whichever way its requests have come: in the same network, or through the relay. */
export interface PhoneServices {
  /**
   * Takes a `PhoneDesktopRequest` as it has arrived, and refuses whatever is none. Never fails. The pairing code is told
   * at home alone, where the phone comes from an address.
   */
  desktopRequest(request: unknown, from: string): Promise<PhoneDesktopReply>;
  /** The way to the game. It tells phones apart: each of them may have seen another player named. */
  requestBridge: BridgeCallers["requestFromPhone"];
  /** An empty list when they can't be read. */
  getSerialBookmarks(): Promise<SerialBookmark[]>;
}

export type EditorForPhone = Pick<ReturnType<typeof tarvEditor>, "fetchForPhone">;

export function createPhoneServices(
  { profile, registry, notifier, bridgeCallers }: HostCore,
  { fetchForPhone }: EditorForPhone,
): PhoneServices {
  /** What a phone needs in place of the computer's dialogs and addresses. */
  const ofPhonesAlone = new Map<string, (request: unknown, phone: string) => unknown>([
    ["$pcFiles", createMobileDesktopFiles(savesForPhone(profile))],
    ["$editorFetch", fetchForPhone],
  ]);
  const { handle, publish } = createMobileDesktopApi((client, method, args) => {
    const special = ofPhonesAlone.get(method);
    return special ? special(args[0], phoneId(client)) : registry.callFromPhone(client, method, args);
  });
  notifier.listen(publish);

  return {
    desktopRequest(request, from) {
      const { client } = recordOf(request);
      if (isPhoneId(client)) bridgeCallers.usesTools(phoneId(client), from);
      return handle(request, { isHome: isIP(from) !== 0 });
    },
    requestBridge: bridgeCallers.requestFromPhone,
    getSerialBookmarks: async () => (await readBookmarks(bookmarksFilePath(profile))).data.bookmarks,
  };
}
