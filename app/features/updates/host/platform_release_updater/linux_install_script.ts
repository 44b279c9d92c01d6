import { FAILURE_FILE, IN_USE } from "./failed_update.ts";
import { LIST } from "./package_files.ts";

/**
 * Runs when the application has ended. Of a folder, only what a version has brought changes places: all else in it is the
 * player's, and stays. Whenever it is cut off, a version starts: each part changes places in one step, and the executable
 * of one version also starts what the other has brought. Where a file system can't exchange folders, that holds for a
 * log-out or a shutdown; a power cut between two steps leaves the old part beside the new one.
 */
export const INSTALL_SCRIPT = `#!/bin/sh
host=$1 target=$2 stage=$3 backup=$4 launch=$5 program=$6

# While it ends: the less time there is after that, the fewer players start it again.
sync -f "$stage"
while kill -0 "$host" 2>/dev/null; do sleep 0.2; done
# An earlier version that was kept is never written over.
if [ -e "$backup" ] || [ -L "$backup" ]; then exit 1; fi

exchange() {
  python="$1/resources/python/bin/python3"
  [ -x "$python" ] || python=python3
  "$python" -c 'import ctypes, os, sys
one, other = map(os.fsencode, sys.argv[1:])
rename = ctypes.CDLL(None).renameat2
for part in sorted(os.listdir(one)):
    paths = -100, os.path.join(one, part), -100, os.path.join(other, part)
    # The second is for what the other version does not have.
    if rename(*paths, 2) and rename(*paths, 1): sys.exit(1)' "$1" "$2" 2>/dev/null
}

# For file systems that can't do both at once: whoever ends us in between has to wait for the last step.
exchange_slowly() (
  trap '' HUP INT TERM
  for part in "$1"/*; do
    other="$2/\${part##*/}"
    [ ! -e "$other" ] || mv "$other" "$part.old" || exit 1
    mv "$part" "$other" || { mv "$part.old" "$other"; exit 1; }
    [ ! -e "$part.old" ] || mv "$part.old" "$part"
  done
)

# Puts the first into the target's place, and what was there into the second's.
put() {
  if [ ! -d "$target" ]; then
    ln "$target" "$2" 2>/dev/null || cp -p "$target" "$2" || return 1
    mv -f "$1" "$target"
  else
    { exchange "$1" "$target" || exchange_slowly "$1" "$target"; } && mv "$1" "$2"
  fi
}

# The version that comes back tells why.
go_back() {
  echo "$1" > "\${0%/*}/${FAILURE_FILE}"
  exec "$launch"
}

# Whoever has started the old version again needs its files. What it leaves running for a moment does not count.
in_use() { find -L /proc/[0-9]*/exe -samefile "$program" 2>/dev/null | grep -q .; }
tries=0
while in_use; do
  tries=$((tries + 1))
  [ $tries -lt 25 ] || go_back '${IN_USE}'
  sleep 0.2
done

uptime() { cut -d . -f 1 /proc/uptime; }

put "$stage" "$backup" || go_back 'The new version could not take the place of this one.'
rmdir "$(dirname "$stage")"

# Somebody may have started the old version just before it was moved.
[ ! -d "$backup" ] || program="$backup/\${program##*/}"
if in_use; then
  reason='${IN_USE}'
else
  began=$(uptime)
  "$launch" && exit
  # Whatever ends it later is no fault of the update.
  [ $(($(uptime) - began)) -ge 60 ] && exit
  reason='The new version failed at once and was taken back.'
fi
put "$backup" "$target.failed-$$" || exit
# What only the failed version has would pass for the player's, and be in the way of the next update.
parts() { grep -hv / "$1/${LIST}"* 2>/dev/null; }
parts "$target.failed-$$" | grep -vxF "$(parts "$target")" | while read -r part; do
  mv -n "$target/$part" "$target.failed-$$"
done
go_back "$reason"
`;
