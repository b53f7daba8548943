#!/usr/bin/env bash
# One mod, written as docs/modding.md says, in a game of each generation and in both families of the third.
source "$(dirname "$0")/begin.bash"
cd "$folder"
export SDL_VIDEODRIVER=offscreen XDG_DATA_HOME=$folder VASTREL_SMALL=1

mkdir -p hostkit/kivvet-keep/mods
cp -r "$scripts/tea_garden" hostkit/kivvet-keep/mods/
for edition in tobrin ostrel brakken torvane; do
  export VASTREL_VERSION=$edition
  VASTREL_IMPORT_ONLY=1 VASTREL_IMPORT_ROM=assets/practice/$edition.bin timeout -s KILL 200 "$program" >out 2>&1 || { cat out; exit 1; }
  VASTREL_DRIVER=$scripts/tea_garden.lua timeout -s KILL 200 "$program" >out 2>&1 || { tail -20 out; exit 1; }
  grep -q 'gift 2, tackle 50' out || { tail -20 out; echo "$edition: another gardener"; exit 1; }
done
