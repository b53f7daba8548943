#!/usr/bin/env bash
# The cable club of generation 3 by buttons alone: two programs meet at the desk, trade and fight, then again in the union room, where they
# also chat. A trade survives a program that ends in the middle of it.
source "$(dirname "$0")/club.bash"

both() { # SETTINGS-OF-ANA SETTINGS-OF-BEN
  (play club.lua ANA "seat = 0, $1") &
  local ana=$!
  (play club.lua BEN "seat = 1, $2") &
  wait $ana
  wait $!
}
for edition in brakken torvane; do
  begin $edition
  both '' ''
  told=$(told ANA/out BEN/out | tr '\n' ',')
  echo "$edition: $told"
  [ "$(grep -o traded <<<"$told" | wc -l) $(grep -o fought <<<"$told" | wc -l) $(grep -o wrote <<<"$told" | wc -l)" = '4 4 2' ]
  clean ANA/out BEN/out
done

# ANA's program ends during the trade; started again, it completes it.
rm -r ANA BEN
both 'dies = true' 'short = true'
(play club_again.lua ANA 'speed = 4')
hers=$(grep -ho 'traded .*' ANA/out) his=$(grep -ho 'traded .*' BEN/out)
echo "cut off: $hers; $his"
[ "$hers" = "$(awk '{print "traded", $4, "for", $2}' <<<"$his")" ]
