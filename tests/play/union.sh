#!/usr/bin/env bash
# The union room with two programs, of the same generation and of different ones: a trade, and a battle that leaves the party as it was.
source "$(dirname "$0")/begin.bash"
trap 'rm -rf "$folder" 2>/dev/null || true' EXIT
export VASTREL_SMALL=1 SDL_VIDEODRIVER=dummy VASTREL_RELAY=127.0.0.1:$((20000 + RANDOM % 12000))

play() { # EDITION NAME SETTINGS
  export VASTREL_VERSION=$1
  shift
  mkdir -p "$folder/$round/$1"
  cd "$folder/$round/$1"
  export XDG_DATA_HOME=$PWD
  cp "$scripts"/*.lua .
  echo "return {name = '$1', $2}" >settings.lua
  VASTREL_IMPORT_ONLY=1 VASTREL_IMPORT_ROM=assets/practice/$VASTREL_VERSION.bin timeout 200 "$program" >import 2>&1 || { cat import >&2; exit 1; }
  VASTREL_DRIVER=union.lua timeout -s KILL 200 "$program" >out 2>&1 || { { tail -4 out; echo "$1 failed"; } >&2; exit 1; }
}
for round in tobrin-tobrin ostrel-ostrel tobrin-ostrel; do
  other=$([ $round = tobrin-tobrin ] && echo STARTER_WATER || echo DEZ_010)
  play ${round%-*} ANA "talks = true, level = 40, party = {'DEZ_018', 'DEZ_018'}" &
  ana=$!
  play ${round#*-} BEN "level = 30, party = {'$other', 'DEZ_018'}" &
  wait $ana
  wait $!
  told=$(grep -oh 'play: .*' "$folder/$round"/*/out | tr '\n' ' ')
  echo "$told"
  [[ $told == *'traded DEZ_018 for '$other*'traded '$other' for DEZ_018'* ]]
done
