import { forPageAndPhone, type PageMethods } from "../../../shared/page_api.ts";

/** How the way for a phone that is away from home stands. */
export interface RemoteAfkInfo {
  enabled: boolean;
  /** The relay can bring us the phone's requests now. */
  connected: boolean;
  /** The latest one; empty when there is nothing to tell. */
  lastError: string;
  /** It is off, but the pairing could not be removed, and the next start would bring it back. */
  isLeftBehind?: true;
  /** One has come with the pairing, or may have: to disable it throws that one out. */
  hasPhone?: true;
}

/** What the phone reads from the QR code. */
export interface RelayPairingPayload {
  v: 3;
  relay: string;
  room: string;
  token: string;
  key: string;
  name: string;
}

export const remoteAfkOperations = {
  remoteAfkInfo: forPageAndPhone<[], RemoteAfkInfo>(),
  /** Pairs anew where no pairing is kept. */
  remoteAfkStart: forPageAndPhone<[], Partial<RemoteAfkInfo>>(),
  /** Fails when the pairing could not be removed. */
  remoteAfkStop: forPageAndPhone<[], RemoteAfkInfo>(),
  /** A picture of the pairing's QR code, as a data URL. */
  remoteAfkQr: forPageAndPhone<[], string>(),
};

declare global {
  interface ZorvApi extends PageMethods<typeof remoteAfkOperations> {}
}

/** Sealed with one of them, no packet opens in another room, or on its way back. */
export const sealingContexts = (room: string) => ({
  request: `${room}:request`,
  response: `${room}:response`,
});
