#!/usr/bin/env bash
# Battles by buttons alone, after the first errand: once fast with pictures, once slower without; both runs must end in the same state. Then
# the last gym. A second argument names a folder that keeps the pictures.
source "$(dirname "$0")/begin.bash"
cd "$folder"
cp "$scripts"/*.lua .

run() { # DRIVER-FILE SETTINGS VIDEO FOLDER
  echo "return {$2}" >settings.lua
  SDL_VIDEODRIVER=$3 XDG_DATA_HOME=$folder/$4 VASTREL_DRIVER=$1 timeout -s KILL 200 "$program" >out 2>&1 || { tail -20 out; echo "$1 failed"; exit 1; } >&2
  grep -o 'end: .*' out
}

SDL_VIDEODRIVER=dummy XDG_DATA_HOME=$folder/first VASTREL_IMPORT_ONLY=1 VASTREL_IMPORT_ROM=assets/practice/tobrin.bin \
  timeout 200 "$program" >out 2>&1 || { cat out; exit 1; }
run opening.lua 'speed = 100' dummy first >errand
cp -r first second
seen=$(run battles.lua 'speed = 100, pictures = true' offscreen first)
unseen=$(run battles.lua 'speed = 30' dummy second)
[ "$seen" = "$unseen" ] || { printf 'the runs differ:\n%s\n%s\n' "$seen" "$unseen"; exit 1; }
run gym.lua 'speed = 100, pictures = true' offscreen first >badge
for moment in gym {wild,trainer}-{intro,words,menu,moves,move,faint} catch-{intro,bag,throw} caught level; do
  [ -s "$moment.png" ] || { echo "no picture of $moment"; exit 1; }
done
[ -z "$pictures" ] || cp ./*.png "$pictures"
