#!/usr/bin/env bash
# Both editions of generation 3 by buttons alone: from the notice to the first map, on from the save in a new start of the program, through
# wild battles, and through everything their maps can do. The last part is played twice, slowly without pictures and fast with them: both
# runs must end in the same state. A second argument names a folder that keeps the pictures.
source "$(dirname "$0")/begin.bash"
export VASTREL_BOOT_CINEMA=1 VASTREL_SMALL=1

run() { # NAME DRIVER-FILE SETTINGS VIDEO
  mkdir -p "$folder/$1"
  cd "$folder/$1"
  export XDG_DATA_HOME=$PWD SDL_VIDEODRIVER=$4
  cp "$scripts"/*.lua .
  echo "return {$3}" >settings.lua
  [ -d "hostkit/kivvet-keep/$VASTREL_VERSION" ] || VASTREL_IMPORT_ONLY=1 VASTREL_IMPORT_ROM=assets/practice/$VASTREL_VERSION.bin timeout 200 "$program" >import 2>&1 || { cat import >&2; exit 1; }
  VASTREL_DRIVER=$2 timeout -s KILL 200 "$program" >out 2>&1 || { { tail -20 out; echo "$1: $2 failed"; } >&2; exit 1; }
  [ -z "$pictures" ] || cp ./*.png "$pictures" 2>/dev/null || true
  if grep 'nobody built the special\|unknown command\|failed:\|\[error\]' out >&2; then exit 1; fi
  grep -o 'end: .*' out
}

for VASTREL_VERSION in brakken torvane; do
  export VASTREL_VERSION
  begun=$(run "$VASTREL_VERSION" gen3_opening.lua "speed = 200${pictures:+", pictures = '$VASTREL_VERSION-begins'"}" offscreen)
  again=$(run "$VASTREL_VERSION" gen3_again.lua 'speed = 1' dummy)
  [ "$begun" = "$again" ] || { printf 'the save goes on elsewhere:\n%s\n%s\n' "$begun" "$again"; exit 1; }
  run "$VASTREL_VERSION" gen3_fight.lua "speed = 200${pictures:+", pictures = '$VASTREL_VERSION-fights'"}" offscreen >/dev/null
  slow=$(run "$VASTREL_VERSION" "gen3_$VASTREL_VERSION.lua" 'speed = 1' dummy)
  fast=$(run "$VASTREL_VERSION" "gen3_$VASTREL_VERSION.lua" "speed = 200${pictures:+", pictures = '$VASTREL_VERSION'"}" offscreen)
  [ "$slow" = "$fast" ] || { printf 'the runs differ:\n%s\n%s\n' "$slow" "$fast"; exit 1; }
done
