import type { RequestBridge } from "../../../host/bridge/bridge_requests.ts";
import type { SerialBookmark } from "../../saved_items/shared/index.ts";
import type { PhoneDesktopReply } from "../shared/desktop_api.ts";

/** What answers a paired phone, whichever way its requests have come: in the same network, or through the relay. */
export interface PhoneServices {
  /** Takes a `PhoneDesktopRequest` as it has arrived, and refuses whatever is none. Never fails. */
  desktopRequest(request: unknown): Promise<PhoneDesktopReply>;
  /** The phone's way to the game: it has a named player of its own, and its commands take turns with the page's. */
  requestBridge: RequestBridge;
  /** An empty list when they can't be read. */
  getSerialBookmarks(): Promise<SerialBookmark[]>;
}
