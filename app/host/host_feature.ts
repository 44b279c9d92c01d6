import type { PrivateOrigins } from "../desktop/private_origins.ts";
import type { UserDataFileDefinition } from "../shared/profile_stores.ts";
import type { CommandLineMode } from "./launch/command_line.ts";
import type { AnyHandlers } from "./operation_registry.ts";

/** What a feature brings into the host; `entries/host/features.ts` names them all. */
export interface HostFeature {
  /** Its operations, of each table what `handlersOf` gives. */
  handlers?: readonly AnyHandlers[];
  /** Those of its files in the profile that the user sees and has in backups; none with secrets. */
  userFiles?: readonly UserDataFileDefinition[];
  /** What our window finds at addresses of its own. */
  origins?: PrivateOrigins;
  /** Runs in place of the window and gives the process's exit code. */
  modes?: Partial<Record<CommandLineMode, () => Promise<number>>>;
  /** Runs while the browser starts, and must not keep it from doing so. */
  start?(): unknown;
  /** Runs once the page is there, or when none is to come for now. */
  opened?(): unknown;
  /** Runs when the application is started once more, which only brings this one's window to the front. */
  launchedAgain?(): unknown;
  /** Whether somebody needs the host although its window has crashed. */
  isNeeded?(): boolean;
  /** The quit waits for it. */
  hold?(): unknown;
  /** Runs once nothing holds the quit any more. */
  shutDown?(): unknown;
}
