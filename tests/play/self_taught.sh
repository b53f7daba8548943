#!/usr/bin/env bash
# The mod of docs/modding.md that fights by itself, in a game of each generation.
source "$(dirname "$0")/begin.bash"
cd "$folder"
export SDL_VIDEODRIVER=dummy XDG_DATA_HOME=$folder VASTREL_SMALL=1
cp "$scripts"/*.lua .
echo 'return {speed = 20}' >settings.lua

run() { timeout -s KILL 200 "$program" >out 2>&1 || { tail -20 out; exit 1; }; }
mods=hostkit/kivvet-keep/mods
for edition in tobrin ostrel brakken; do
  export VASTREL_VERSION=$edition
  VASTREL_IMPORT_ONLY=1 VASTREL_IMPORT_ROM=assets/practice/$edition.bin run
  rm -rf $mods
  [ $edition != brakken ] || VASTREL_BOOT_CINEMA=1 VASTREL_DRIVER=gen3_opening.lua run
  mkdir -p $mods
  cp -r "$scripts/self_taught" $mods/
  export VASTREL_BOOT_CINEMA=$([ $edition = brakken ] && echo 1 || echo 0)
  VASTREL_DRIVER=self_taught.lua run
  grep -q 'it is over' out || { tail -20 out; echo "$edition: nobody fought"; exit 1; }
done
