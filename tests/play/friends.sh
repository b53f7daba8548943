#!/usr/bin/env bash
# Four programs of generation 3 in one club: a fight of all four, then trades and fights in pairs in the union room. Their saves keep what
# was traded.
source "$(dirname "$0")/club.bash"

begin brakken
friends=(ANA BEN CAT DAN) running=()
for seat in 0 1 2 3; do
  (play friends.lua ${friends[seat]} "seat = $seat") &
  running+=($!)
done
for one in "${running[@]}"; do wait $one; done
for name in "${friends[@]}"; do
  (play friends.lua $name 'again = true, speed = 8')
  told=$(told $name/out | tr '\n' ',')
  echo "$name: $told"
  [ "$(grep -o fought <<<"$told" | wc -l)" = 2 ]
  [ "$(grep -o 'for [0-9]*' <<<"$told")" = "$(grep -o 'has [0-9]*' <<<"$told" | sed 's/has/for/')" ]
  clean $name/out
done
