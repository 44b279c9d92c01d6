/** On Linux, the set-up makes the game ready, and each new version of the application brings its files in step. */

/** What has become of the game's side of the set-up. */
export interface GameSetupResult {
  /** "pending" leaves something for the next time; "skipped" is the user's choice. */
  state: "installed" | "pending" | "skipped";
  message: string;
  /** The game's folder. */
  root?: string;
  /** The Windows that Steam has made for the game. */
  prefix?: string;
}

export interface LinuxSetupProgress {
  message: string;
  /** From 0 to 100; missing while nobody can tell. */
  percent?: number;
}

/** How the game's files stand to the application that runs. */
export interface LinuxGameUpdateState {
  /** "pending" waits for the game to close, "attention" for the player; "skipped": there is nothing to look after. */
  status: "current" | "pending" | "attention" | "skipped";
  message: string;
  /** Empty when there is none. */
  gameRoot: string;
}
