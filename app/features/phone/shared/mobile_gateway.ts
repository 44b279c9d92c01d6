import { forPageAndPhone, type PageMethods } from "../../../shared/page_api.ts";

export interface MobileGatewayInfo {
  ok: boolean;
  service: "zorv-mobile-gateway";
  /** It listens. */
  enabled: boolean;
  host: string;
  port: number;
  pairingCode: string;
  /** What the user has to know of the code; empty while all is well. */
  codeNotice: string;
  /** This computer's addresses in its networks. */
  lanAddresses: string[];
  computerName: string;
  /** Where the game is, in words. */
  bridgeBase: string;
  startedAt: string | null;
  lastError: string;
}

export const mobileGatewayOperations = {
  mobileGatewayGetInfo: forPageAndPhone<[], MobileGatewayInfo>(),
  mobileGatewayStart: forPageAndPhone<[], MobileGatewayInfo>(),
  mobileGatewayStop: forPageAndPhone<[], MobileGatewayInfo>(),
  /** Phones with the old code are out at once. */
  mobileGatewayRotateCode: forPageAndPhone<[], MobileGatewayInfo>(),
};

declare global {
  interface ZorvApi extends PageMethods<typeof mobileGatewayOperations> {}
}
