import {
  forPageOnly,
  type HostResult,
  notification,
  type PageMethods,
  type PageSubscriptions,
} from "../../../shared/page_api.ts";
import type { GameSetupResult, LinuxSetupProgress } from "../../game_files/shared/index.ts";

export interface LinuxSetupInspection extends HostResult {
  ok: true;
  version: string;
  /** Where the application goes. */
  installRoot: string;
  gameCandidates: { root: string; label: string }[];
  gameRunning: boolean;
}

export interface SetupChoice {
  /** Empty for none. */
  gameRoot: string;
  setupGame: boolean;
}

export interface LinuxInstallResult extends HostResult {
  message: string;
  /** Of an installation that has succeeded. */
  game?: GameSetupResult;
}

export const setupOperations = {
  inspect: forPageOnly<[], LinuxSetupInspection | (HostResult & { ok: false })>(),
  chooseGame: forPageOnly<[], HostResult & { root?: string }>(),
  install: forPageOnly<[choice: SetupChoice], LinuxInstallResult>(),
  /** Opens what was installed, and ends the set-up. */
  launch: forPageOnly<[], HostResult>(),
};

export const setupNotifications = { onProgress: notification<LinuxSetupProgress>() };

export type LinuxSetupApi = PageMethods<typeof setupOperations> &
  PageSubscriptions<typeof setupNotifications>;
