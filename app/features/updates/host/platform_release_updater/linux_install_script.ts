import { FAILURE_FILE } from "./failed_update.ts";

/**
 * Runs when the application has ended. Whenever it is cut off, a whole version is at the target: two folders change
 * places in one step, and a file takes the place of another one in one. Where a file system can't exchange folders,
 * that holds for a log-out or a shutdown; a power cut between the two steps leaves the old version beside the target.
 */
export const INSTALL_SCRIPT = `#!/bin/sh
host=$1 target=$2 stage=$3 backup=$4 launch=$5

while kill -0 "$host" 2>/dev/null; do sleep 0.2; done
# An earlier version that was kept is never written over.
if [ -e "$backup" ] || [ -L "$backup" ]; then exit 1; fi

exchange() {
  for python in "$1/resources/python/bin/python3" python3; do
    "$python" -c 'import ctypes, os, sys
one, other = map(os.fsencode, sys.argv[1:])
sys.exit(ctypes.CDLL(None).renameat2(-100, one, -100, other, 2) != 0)' "$1" "$2" 2>/dev/null && return
  done
  return 1
}

# Puts the first into the target's place, and what was there into the second's.
put() {
  if [ ! -d "$target" ]; then
    ln "$target" "$2" 2>/dev/null || cp -p "$target" "$2" || return 1
    mv -f "$1" "$target"
  elif exchange "$1" "$target"; then
    mv "$1" "$2"
  else
    # Some file systems can't do both at once: whoever ends us in between has to wait for the second.
    (
      trap '' HUP INT TERM
      mv "$target" "$2" || exit 1
      mv "$1" "$target" || { mv "$2" "$target"; exit 1; }
    )
  fi
}

# The version that comes back tells why.
go_back() {
  echo "$1" > "\${0%/*}/${FAILURE_FILE}"
  exec "$launch"
}

uptime() { cut -d . -f 1 /proc/uptime; }

sync -f "$stage"
put "$stage" "$backup" || go_back 'The new version could not take the place of this one.'
rmdir "$(dirname "$stage")"

began=$(uptime)
"$launch" && exit
# Whatever ends it later is no fault of the update.
[ $(($(uptime) - began)) -ge 60 ] && exit
put "$backup" "$target.failed-$$" && go_back 'The new version failed at once and was taken back.'
`;
