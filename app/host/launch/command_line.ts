export type CommandLineMode = "smoke" | "install" | "reporting";

export interface CommandLine {
  /** What the process does in place of opening its window. */
  mode: CommandLineMode | undefined;
  /** The folder for the game-side mods; empty lets the installation find it. */
  sdkModsPath: string;
  reportDumps: boolean;
  /** Not of a run with a mode, nor of one whose choice of what may be reported can't be understood. */
  reportsErrors: boolean;
  forceTour: boolean;
  missionsReview: boolean;
  /** Started at sign-in for a phone that is away from home: the window waits until somebody wants it. */
  inBackground: boolean;
}

export const IN_BACKGROUND = "--remote-afk-background";

const SDK_MODS_PATH = "--sdk-mods-path=";
const REPORTING = "--set-failure-reporting=";

export function readCommandLine(args: readonly string[]): CommandLine {
  const has = (flag: string) => args.includes(flag);
  // The first of the two that was given decides.
  const reporting = args.find((arg) => [`${REPORTING}logs`, `${REPORTING}dumps`].includes(arg));
  const modes: [CommandLineMode, boolean][] = [
    ["smoke", has("--smoke")],
    ["install", has("--install-sdkmods-and-exit")],
    ["reporting", reporting !== undefined],
  ];
  const mode = modes.find(([, given]) => given)?.[0];
  return {
    mode,
    sdkModsPath: args.find((arg) => arg.startsWith(SDK_MODS_PATH))?.slice(SDK_MODS_PATH.length) ?? "",
    reportDumps: reporting?.endsWith("dumps") ?? false,
    reportsErrors: !mode && !args.some((arg) => arg.startsWith(REPORTING)),
    forceTour: has("--force-tour"),
    missionsReview: has("--missions-review"),
    inBackground: has(IN_BACKGROUND),
  };
}
