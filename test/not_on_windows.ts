const isWindows = process.platform === "win32";
const isLinux = process.platform === "linux";

/** Why a test can't hold on Windows, for its `skip`. */
export const notOnWindows = {
  links: isWindows && "Windows lets only administrators make links",
  modes: isWindows && "on Windows a folder has no such mode",
  slashes: isWindows && "on Windows a full path begins with a drive",
  pauses: isWindows && "on Windows neither a file nor a signal makes a program wait",
  unreadable: !isLinux && "only Linux has a file that nobody can read",
  onlyLinux: !isLinux && "players on Linux alone download such a file",
  noKeyring: !isLinux && "only Linux has sessions without a keyring",
  paths: isWindows && "what stands in for the programs of Windows has other paths",
  processes: isWindows && "on Windows, a story can't say which programs run",
  scripts: isWindows && "Windows starts no scripts as programs",
};
