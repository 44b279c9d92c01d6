import { codeOf } from "../../../shared/errors.ts";
import type { UpdateState } from "../shared/update_state.ts";

interface UpdaterGate extends Pick<UpdateState, "status" | "message" | "error"> {
  enabled: false;
}

export const autoUpdaterGate = (packaged: boolean): UpdaterGate | { enabled: true } =>
  packaged
    ? { enabled: true }
    : {
        enabled: false,
        status: "unavailable",
        message: "The desktop updater is not available in this build.",
        error: "",
      };

function formatUpdaterError(error: unknown): string {
  if (!(error instanceof Error)) return String(error);
  const code = codeOf(error);
  return code ? `${error.message} (${code})` : error.message;
}

export function packagedLoadFailure(error: unknown): UpdaterGate {
  const detail = formatUpdaterError(error);
  return {
    enabled: false,
    status: "error",
    message: `The desktop updater failed to load: ${detail}`,
    error: detail,
  };
}
