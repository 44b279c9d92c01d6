import type { LinuxGameUpdateState, PakPriorityResult } from "../../game_files/shared/index.ts";
import type { ReleaseInfo, UpdateProgress } from "./release.ts";

type UpdateStatus =
  "idle" | "checking" | "available" | "none" | "progress" | "downloaded" | "error" | "unavailable";

/** How far the application's own update is; the host keeps the one record and sends it whole. */
export interface UpdateState {
  status: UpdateStatus;
  message: string;
  /** Of the last check or download. */
  updateInfo: ReleaseInfo | null;
  /** Stays after the download. */
  progress: UpdateProgress | null;
  /** Why the last thing failed that was tried; empty when it did not. */
  error: string;
  /** Why the last update could not be installed; the version that came back tells it. */
  failedInstall?: string;
  /** How the game's files are kept in step, where that is done. */
  integration?: LinuxGameUpdateState;
  /** Whether the game is going to show our dashboard, once that was looked at. */
  dashboard?: PakPriorityResult;
}
