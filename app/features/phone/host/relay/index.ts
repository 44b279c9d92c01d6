import { join } from "node:path";
import { onWakeUp } from "../../../../desktop/system/on_wake_up.ts";
import type { HostCore } from "../../../../host/core.ts";
import type { HostFeature } from "../../../../host/host_feature.ts";
import { log } from "../../../../host/log.ts";
import { handlersOf } from "../../../../host/operation_registry.ts";
import { messageOf } from "../../../../shared/errors.ts";
import { type RemoteAfkInfo, remoteAfkOperations } from "../../shared/remote_afk.ts";
import { drawQr } from "../pairing_qr.ts";
import type { PhoneServices } from "../phone_services.ts";
import { createRemoteAfk } from "./remote_afk.ts";
import { createRemoteBackground } from "./remote_background.ts";
import { pairingStore } from "./remote_pairing.ts";

/** The way for a phone that is away from home. It is open for as long as the user wants it, also after a restart. */
export function remoteAccess(core: HostCore, services: PhoneServices): HostFeature {
  const { packaged, profile, secureStrings, appResources, window, leave, commandLine, userLanguage } = core;
  const background = createRemoteBackground({
    packaged,
    picture: join(appResources, "branding", "gv-logo.png"),
    say: userLanguage.say,
    show: window.show,
    disable,
    /** In the tray, nobody sees what would be lost with the window. */
    quit: async () => ((await window.hasUnsaved()) ? window.close() : leave()),
  });
  userLanguage.onChange(background.renew);
  const remote = createRemoteAfk({
    relay: core.services.relay.replace(/\/+$/, ""),
    profile,
    store: pairingStore(profile, secureStrings),
    services,
    onChange: background.update,
  });

  async function disable(): Promise<RemoteAfkInfo> {
    const info = await remote.stop();
    // The phone itself may have asked for it. Nobody could see that we are still here.
    if (window.isUnwanted()) leave();
    return info;
  }

  return {
    handlers: [
      handlersOf(remoteAfkOperations, {
        remoteAfkInfo: remote.info,
        remoteAfkStart: () =>
          remote.start().catch((error) => ({ enabled: false, lastError: messageOf(error) })),
        remoteAfkStop: disable,
        // Nothing on a screen is damaged: the code can do with fewer squares, which a camera finds sooner.
        remoteAfkQr: async () =>
          drawQr(JSON.stringify(remote.pairing()), { errorCorrectionLevel: "L", margin: 2 }),
      }),
    ],
    async start() {
      onWakeUp(remote.reconnect);
      const restored = await remote.restore().catch((error) => {
        log(`Restore failed: ${messageOf(error)}`, "[ZORV Remote]");
      });
      // Started for a phone that can't come, we are there for nobody.
      if (commandLine.inBackground && !restored?.enabled) await window.show();
    },
    isNeeded: () => remote.info().enabled,
    hold: remote.stopped,
    shutDown() {
      remote.shutdown();
      return background.end();
    },
  };
}
