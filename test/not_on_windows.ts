const isWindows = process.platform === "win32";

/** Why a test can't hold on Windows, for its `skip`. */
export const notOnWindows = {
  links: isWindows && "Windows lets only administrators make links",
  modes: isWindows && "on Windows a folder has no such mode",
  slashes: isWindows && "on Windows a full path begins with a drive",
  pauses: isWindows && "on Windows neither a file nor a signal makes a program wait",
  scripts: isWindows && "Windows starts no scripts as programs",
};
