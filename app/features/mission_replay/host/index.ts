import type { HostCore } from "../../../host/core.ts";
import type { HostFeature } from "../../../host/host_feature.ts";
import { createMissionReplay } from "./mission_replay.ts";

export function missionReplay({ profile, requestBridge, pythonTools, failures, built }: HostCore) {
  const { handlers, stop } = createMissionReplay({
    profile,
    requestBridge,
    pythonTools,
    commandFailure: failures.commandFailure,
    codecScript: built("save_codec.js"),
  });
  return { handlers: [handlers], shutDown: stop } satisfies HostFeature;
}
