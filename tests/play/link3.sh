#!/usr/bin/env bash
# Two programs of generation 3 on one machine meet at a relay and fight, in a single and in a double battle, by buttons alone. A third one
# watches.
source "$(dirname "$0")/begin.bash"
trap 'kill $relay 2>/dev/null || true; rm -rf "$folder"' EXIT
export VASTREL_VERSION=brakken VASTREL_SMALL=1 SDL_VIDEODRIVER=dummy XDG_DATA_HOME=$folder/home

port=$((20000 + RANDOM % 12000))
"$program" --relay --port $port &
relay=$!
mkdir -p "$folder/home"
VASTREL_IMPORT_ONLY=1 VASTREL_IMPORT_ROM=assets/practice/$VASTREL_VERSION.bin timeout 200 "$program" >"$folder/import" 2>&1 || { cat "$folder/import" >&2; exit 1; }

play() { # NAME SEAT MODE INVITE
  mkdir -p "$folder/$1"
  cd "$folder/$1"
  cp -r "$folder/home" home
  cp "$scripts"/*.lua .
  echo "return {relay = '127.0.0.1:$port', seat = '$2', mode = '$3', invite = '$4'}" >settings.lua
  XDG_DATA_HOME=$PWD/home VASTREL_ARENA_SPEC=link3_arena.lua VASTREL_DRIVER=link3.lua timeout -s KILL 200 "$program" >out 2>&1 ||
    { { tail -20 out; echo "$1 failed"; } >&2; exit 1; }
}
for mode in single double; do
  invite=$(od -An -N16 -tx1 /dev/urandom | tr -d ' \n')
  play eve-$mode 3 $mode "$invite" &
  third=$!
  play ana-$mode 1 $mode "$invite" &
  first=$!
  play ben-$mode 2 $mode "$invite" &
  second=$!
  until grep -qs 'sees it' "$folder/eve-$mode/out" || ! kill -0 $third 2>/dev/null; do sleep 0.1; done
  for name in ana ben eve; do echo 'return true' >"$folder/$name-$mode/seen.lua"; done
  wait $third $first $second
  results=$(grep -haoE 'arena: .*' "$folder"/*-$mode/out | sort | tr '\n' ' ')
  echo "$mode: $results"
  [ "$results" = 'arena: ended arena: lose arena: win ' ] || { tail -n 5 "$folder"/*-$mode/out; exit 1; }
done
