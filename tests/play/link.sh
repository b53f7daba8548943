#!/usr/bin/env bash
# Two programs on one machine meet at a relay of their own and fight each other, by buttons alone: first both of generation 1, then one each
# of generations 1 and 2.
source "$(dirname "$0")/begin.bash"
trap 'kill $relay 2>/dev/null || true; rm -rf "$folder"' EXIT
export VASTREL_SMALL=1 SDL_VIDEODRIVER=dummy

port=$((20000 + RANDOM % 12000))
"$program" --relay --port $port &
relay=$!

play() { # NAME SEAT EDITION
  export VASTREL_VERSION=$3
  mkdir -p "$folder/$3/$1"
  cd "$folder/$3/$1"
  export XDG_DATA_HOME=$PWD
  cp "$scripts"/*.lua .
  echo "return {name = '$1', relay = '127.0.0.1:$port', invite = '$invite', seat = '$2', edition = '$3'}" >settings.lua
  [ -d "hostkit/kivvet-keep/$3" ] || VASTREL_IMPORT_ONLY=1 VASTREL_IMPORT_ROM=assets/practice/$3.bin timeout 200 "$program" >import 2>&1 || { cat import >&2; exit 1; }
  VASTREL_ARENA_SPEC=link_arena.lua VASTREL_DRIVER=link.lua timeout -s KILL 200 "$program" >out 2>&1 || { { tail -20 out; echo "$1 failed"; } >&2; exit 1; }
}
for other in tobrin ostrel; do
  invite=$(od -An -N16 -tx1 /dev/urandom | tr -d ' \n')
  play ana 1 tobrin &
  ana=$!
  play ben 2 $other &
  wait $ana
  wait $!
  outs=("$folder/tobrin/ana/out" "$folder/$other/ben/out")
  results=$(grep -hoE 'arena: (win|lose|draw|no|a party).*' "${outs[@]}" | sort | tr '\n' ' ')
  echo "$results"
  [ "$results" = 'arena: lose arena: win ' ] || { tail -n 5 "${outs[@]}"; exit 1; }
done
