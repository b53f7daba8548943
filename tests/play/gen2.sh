#!/usr/bin/env bash
# The game of generation 2 by buttons alone, from the notice to the credits and on from there. Each part continues the previous one's save
# in a new start of the program. The opening is played twice, fast and slowly: both runs must end in the same state. Then the same story in
# nevrin. A second argument names a folder that keeps the pictures.
source "$(dirname "$0")/begin.bash"
export VASTREL_VERSION=ostrel VASTREL_BOOT_CINEMA=1 VASTREL_SMALL=1

run() { # NAME DRIVER-FILE SETTINGS VIDEO
  mkdir -p "$folder/$1"
  cd "$folder/$1"
  export XDG_DATA_HOME=$PWD SDL_VIDEODRIVER=$4
  cp "$scripts"/*.lua .
  echo "return {$3}" >settings.lua
  [ -d hostkit/kivvet-keep/$VASTREL_VERSION ] || VASTREL_IMPORT_ONLY=1 VASTREL_IMPORT_ROM=assets/practice/$VASTREL_VERSION.bin timeout 200 "$program" >import 2>&1 || { cat import >&2; exit 1; }
  VASTREL_DRIVER=$2 timeout -s KILL 200 "$program" >out 2>&1 || { { tail -20 out; echo "$1: $2 failed"; } >&2; exit 1; }
  [ -z "$pictures" ] || cp ./*.png "$pictures" 2>/dev/null || true
  if grep 'needs a script\|leads nowhere\|no way from\|unknown command\|unknown special\|there is no\|\[error\]' out >&2; then exit 1; fi
  grep -o 'end: .*' out
}

slow=$(run slow gen2_opening.lua 'speed = 1' dummy)
fast=$(run fast gen2_opening.lua 'speed = 100, pictures = true' offscreen)
[ "$fast" = "$slow" ] || { printf 'the runs differ:\n%s\n%s\n' "$fast" "$slow"; exit 1; }
run fast gen2_story.lua 'speed = 100' dummy >/dev/null
run fast gen2_errands.lua 'speed = 100' offscreen >/dev/null
end=$(run fast gen2_clock.lua 'speed = 100' dummy)
again=$(run fast gen2_again.lua 'speed = 1' dummy)
[ "$end" = "$again" ] || { printf 'the save goes on elsewhere:\n%s\n%s\n' "$end" "$again"; exit 1; }

export VASTREL_VERSION=nevrin
run nevrin gen2_opening.lua 'speed = 100, nevrin = true' dummy >/dev/null
run nevrin gen2_story.lua 'speed = 100, nevrin = true' dummy >/dev/null
run nevrin gen2_clock.lua 'speed = 100' dummy >/dev/null
