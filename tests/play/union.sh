#!/usr/bin/env bash
# The union room of two programs: a trade, and a battle after which the party is as before.
set -euo pipefail
program=$(realpath "$1")
scripts=$(realpath "$(dirname "$0")")
folder=$(mktemp -d)
trap 'rm -rf "$folder" 2>/dev/null || true' EXIT
unset VASTREL_IDENTITY DISPLAY WAYLAND_DISPLAY
export VASTREL_VERSION=tobrin VASTREL_SMALL=1 SDL_VIDEODRIVER=dummy VASTREL_RELAY=127.0.0.1:$((20000 + RANDOM % 20000))

play() { # NAME SETTINGS
  mkdir -p "$folder/$1"
  cd "$folder/$1"
  export XDG_DATA_HOME=$PWD
  cp "$scripts"/*.lua .
  echo "return {name = '$1', $2}" >settings.lua
  VASTREL_IMPORT_ONLY=1 VASTREL_IMPORT_ROM=assets/practice/tobrin.bin timeout 60 "$program" >import 2>&1 || { cat import >&2; exit 1; }
  VASTREL_DRIVER=union.lua timeout -s KILL 60 "$program" >out 2>&1 || { { tail -4 out; echo "$1 failed"; } >&2; exit 1; }
}
play ANA "talks = true, level = 40, party = {'DEZ_018', 'STARTER_FIRE'}" &
ana=$!
play BEN "level = 30, party = {'STARTER_WATER', 'STARTER_GRASS'}" &
wait $ana
wait $!
told=$(grep -oh 'play: .*' "$folder"/*/out | tr '\n' ' ')
echo "$told"
[[ $told == *'traded DEZ_018 for STARTER_WATER'*'traded STARTER_WATER for DEZ_018'* ]]
