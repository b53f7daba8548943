#!/usr/bin/env bash
# The long walks of generation 3, once flat and undrawn, once in the 3D view: both must end in the same state, and no frame of the 3D view
# may fail. A second argument names a folder that keeps the pictures.
source "$(dirname "$0")/begin.bash"
export VASTREL_SMALL=1

run() { # FOLDER DRIVER-FILE SETTINGS VIDEO
  cd "$folder/$1"
  echo "return {$3}" >settings.lua
  XDG_DATA_HOME=$PWD SDL_VIDEODRIVER=$4 VASTREL_DRIVER=$2 timeout -s KILL 300 "$program" >out 2>&1 || { { tail -20 out; echo "$1: $2 failed"; } >&2; exit 1; }
  [ -z "$pictures" ] || cp ./*.png "$pictures" 2>/dev/null || true
  if grep 'VOXEL VIEW\|capture failed\|render failed\|on but not drawing\|diorama.s frame' out >&2; then exit 1; fi
  grep -o 'end: .*' out
}

for VASTREL_VERSION in ${EDITIONS:-brakken torvane}; do
  export VASTREL_VERSION
  mkdir "$folder/flat"
  cp "$scripts"/*.lua "$folder/flat"
  (cd "$folder/flat" && XDG_DATA_HOME=$PWD SDL_VIDEODRIVER=dummy VASTREL_IMPORT_ONLY=1 VASTREL_IMPORT_ROM=assets/practice/$VASTREL_VERSION.bin timeout 200 "$program" >import 2>&1) || { cat "$folder/flat/import" >&2; exit 1; }
  run flat gen3_opening.lua 'speed = 200' dummy >/dev/null
  cp -r "$folder/flat" "$folder/deep"
  flat=$(run flat "gen3_$VASTREL_VERSION.lua" 'speed = 200' dummy)
  deep=$(run deep "gen3_$VASTREL_VERSION.lua" "speed = 200, diorama = 2, pictures = '$VASTREL_VERSION'" offscreen)
  [ "$flat" = "$deep" ] || { printf 'the runs differ:\n%s\n%s\n' "$flat" "$deep"; exit 1; }
  rm -rf "$folder/flat" "$folder/deep"
done
