#!/usr/bin/env bash
# The editions of generation 3 that do not ship: each begins, fights, and continues its save. Their cartridges are made here. A second
# argument names a folder that keeps the pictures.
source "$(dirname "$0")/begin.bash"
export VASTREL_BOOT_CINEMA=1 VASTREL_SMALL=1 SDL_VIDEODRIVER=${pictures:+offscreen}
export SDL_VIDEODRIVER=${SDL_VIDEODRIVER:-dummy}

for row in sollow:kestmar garrith:dunmere velmar:dunmere; do
  export VASTREL_VERSION=${row%:*}
  mkdir "$folder/$VASTREL_VERSION"
  cd "$folder/$VASTREL_VERSION"
  export XDG_DATA_HOME=$PWD
  cp "$scripts"/*.lua .
  echo "return {speed = 200, world = '${row#*:}'${pictures:+", pictures = '$VASTREL_VERSION'"}}" >settings.lua
  "$(dirname "$program")"/make_practice hostkit/kivvet-keep "$VASTREL_VERSION"
  run() { # NAME VARIABLES…
    timeout -s KILL 200 env "${@:2}" "$program" >out 2>&1 || { { tail -20 out; echo "$VASTREL_VERSION: $1 failed"; } >&2; exit 1; }
    if grep 'nobody built the special\|unknown command\|failed:\|\[error\]' out >&2; then exit 1; fi
    [ -z "$pictures" ] || mv ./*.png "$pictures" 2>/dev/null || true
    grep -o 'end: .*' out || true
  }
  run import VASTREL_IMPORT_ONLY=1 VASTREL_IMPORT_ROM="assets/practice/$VASTREL_VERSION.bin"
  run opening VASTREL_DRIVER=gen3_opening.lua >/dev/null
  fought=$(run fights VASTREL_DRIVER=gen3_sisters.lua)
  again=$(run save VASTREL_DRIVER=gen3_again.lua)
  [ "$fought" = "$again" ] || { printf 'the save goes on elsewhere:\n%s\n%s\n' "$fought" "$again"; exit 1; }
done
