#!/usr/bin/env bash
# The first errand by buttons, once fast with pictures, once slowly without: both runs must end in the same state, and the save continues
# there.
source "$(dirname "$0")/begin.bash"

run() { # NAME DRIVER-FILE SETTINGS VIDEO
  mkdir -p "$folder/$1"
  cd "$folder/$1"
  export XDG_DATA_HOME=$PWD SDL_VIDEODRIVER=$4
  cp "$scripts"/*.lua .
  echo "return {$3}" >settings.lua
  [ -d hostkit/kivvet-keep/tobrin ] || VASTREL_IMPORT_ONLY=1 VASTREL_IMPORT_ROM=assets/practice/tobrin.bin timeout 200 "$program" >import 2>&1 || { cat import; exit 1; }
  VASTREL_DRIVER=$2 timeout -s KILL 400 "$program" >out 2>&1 || { tail -20 out; echo "$1: $2 failed"; exit 1; }
  grep -o 'end: .*' out
}

fast=$(run fast opening.lua 'speed = 200, pictures = true' offscreen)
slow=$(run slow opening.lua 'speed = 1' dummy)
again=$(run fast again.lua 'speed = 10' offscreen)
[ "$fast" = "$slow" ] || { printf 'the runs differ:\n%s\n%s\n' "$fast" "$slow"; exit 1; }
[ "$fast" = "$again" ] || { printf 'the save goes on elsewhere:\n%s\n%s\n' "$fast" "$again"; exit 1; }
[ "$(ls "$folder"/fast/*.png | wc -l)" = 10 ] || { echo "pictures are missing"; exit 1; }
