#!/usr/bin/env bash
# The cable club of generation 3 by buttons alone: two programs meet at the desk, trade and fight, and then again in the union room, where they
# write to each other as well. A trade outlives a program that ends in the middle of it.
source "$(dirname "$0")/begin.bash"
trap 'kill $relay 2>/dev/null || true; rm -rf "$folder" 2>/dev/null || true' EXIT
export VASTREL_SMALL=1 SDL_VIDEODRIVER=dummy VASTREL_RELAY=127.0.0.1:$((20000 + RANDOM % 12000))
"$program" --relay --port ${VASTREL_RELAY#*:} &
relay=$!

run() { # DRIVER SETTINGS: in the player's own folder
  echo "return {$2}" >settings.lua
  VASTREL_DRIVER=$1 timeout -s KILL 250 "$program" >>out 2>&1 || { { tail -8 out; echo "$PWD: $1 failed"; } >&2; exit 1; }
}
play() { # NAME SETTINGS
  cp -r begun "$1"
  cd "$1"
  export XDG_DATA_HOME=$PWD VASTREL_DRIVER_PACED=1  # machines that meet share one clock
  run club.lua "name = '$1', $2"
}
both() { # SETTINGS-OF-ANA SETTINGS-OF-BEN
  (play ANA "leads = true, $1") &
  local ana=$!
  (play BEN "$2") &
  wait $ana
  wait $!
}
for VASTREL_VERSION in brakken torvane; do
  export VASTREL_VERSION XDG_DATA_HOME=$folder/$VASTREL_VERSION/begun
  mkdir -p "$XDG_DATA_HOME"
  cd "$XDG_DATA_HOME"
  cp "$scripts"/*.lua .
  VASTREL_IMPORT_ONLY=1 VASTREL_IMPORT_ROM=assets/practice/$VASTREL_VERSION.bin timeout 200 "$program" >out 2>&1 || { cat out >&2; exit 1; }
  run gen3_opening.lua 'speed = 200'
  cd ..
  both '' ''
  told=$(grep -h 'play: ' ANA/out BEN/out | sed 's/.*play: //' | tr '\n' ',')
  echo "$VASTREL_VERSION: $told"
  [ "$(grep -o traded <<<"$told" | wc -l) $(grep -o fought <<<"$told" | wc -l) $(grep -o wrote <<<"$told" | wc -l)" = '4 4 2' ]
  if grep -h 'nobody built the special\|unknown command\|failed:\|\[error\]\|desync' ANA/out BEN/out >&2; then exit 1; fi
done

# Her program ends while the two creatures are on their way.
rm -r ANA BEN
both 'dies = true' 'short = true'
(cd ANA && XDG_DATA_HOME=$PWD VASTREL_DRIVER_PACED=1 run club_again.lua 'speed = 4')
hers=$(grep -ho 'traded .*' ANA/out) his=$(grep -ho 'traded .*' BEN/out)
echo "cut off: $hers; $his"
[ "$hers" = "$(awk '{print "traded", $4, "for", $2}' <<<"$his")" ]
