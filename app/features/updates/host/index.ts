import type { HostCore } from "../../../host/core.ts";
import type { HostFeature } from "../../../host/host_feature.ts";
import { updateNotifications } from "../shared/update_state.ts";
import { createSelfUpdate, probeUpdater } from "./self_update.ts";
import { smokeRun } from "./smoke_run.ts";

export function updates({ appVersion, packaged, notifier }: HostCore): HostFeature {
  const notify = notifier.speaker(updateNotifications);
  const selfUpdate = createSelfUpdate(packaged, (state) => notify("onUpdateState", state));
  const probe = () => probeUpdater(selfUpdate, packaged, process.platform);
  return {
    modes: { smoke: () => smokeRun({ appVersion, packaged, updater: probe() }) },
    start: selfUpdate.configureAutoUpdater,
  };
}
