#!/usr/bin/env bash
# Two people on one machine who have set up nothing: each has a saved game and opens the launcher's online page, and they fight. For
# generations 1 and 2, and for one of each.
source "$(dirname "$0")/begin.bash"
trap 'rm -rf "$folder" 2>/dev/null || true' EXIT
export VASTREL_SMALL=1 SDL_VIDEODRIVER=dummy

port=$((20000 + RANDOM % 12000))  # a relay for this run alone; the first program that needs it starts it
export VASTREL_RELAY=127.0.0.1:$port

play() { # NAME SETTINGS
  mkdir -p "$folder/$meeting/$1"
  cd "$folder/$meeting/$1"
  export XDG_DATA_HOME=$PWD
  cp "$scripts"/*.lua .
  echo "return {name = '$1', speed = 20, $2}" >settings.lua
  VASTREL_IMPORT_ONLY=1 VASTREL_IMPORT_ROM=assets/practice/$VASTREL_VERSION.bin timeout 200 "$program" >import 2>&1 || { cat import >&2; exit 1; }
  VASTREL_DRIVER=online.lua timeout -s KILL 200 "$program" >out 2>&1 || { { tail -20 out; echo "$1 failed"; } >&2; exit 1; }
}
for meeting in tobrin-tobrin ostrel-ostrel tobrin-ostrel; do
  VASTREL_VERSION=${meeting%-*} play ANA "opens = true, level = 40, party = {'DEZ_018', 'DEZ_018'}" &
  ana=$!
  VASTREL_VERSION=${meeting#*-} play BEN "level = 5, party = {'DEZ_018'}" &
  wait $ana
  wait $!
  told=$(grep -oh 'play: You.*' "$folder/$meeting"/*/out | tr '\n' ' ')
  [ "$told" = 'play: You won the battle! play: You lost the battle. ' ] || { tail -n 20 "$folder/$meeting"/*/out; exit 1; }
done
