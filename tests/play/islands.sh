#!/usr/bin/env bash
# A mod takes players of generations 1 and 2 to the islands of generation 3, and back.
source "$(dirname "$0")/begin.bash"
cd "$folder"
export SDL_VIDEODRIVER=offscreen XDG_DATA_HOME=$folder VASTREL_SMALL=1

mkdir -p hostkit/kivvet-keep/mods
cp -r "$scripts/islands" hostkit/kivvet-keep/mods/ferry
for edition in brakken tobrin ostrel; do
  VASTREL_VERSION=$edition VASTREL_IMPORT_ONLY=1 VASTREL_IMPORT_ROM=assets/practice/$edition.bin timeout -s KILL 200 "$program" >out 2>&1 || { cat out; exit 1; }
done
for edition in tobrin ostrel; do
  VASTREL_TOUCH=1 VASTREL_VERSION=$edition VASTREL_DRIVER=$scripts/islands.lua timeout -s KILL 200 "$program" >out 2>&1 || { tail -20 out; exit 1; }
  for line in 'party 1, active true' 'leaves BK_' 'active false' 'earned 111, at the landing, party 2 of DEZ_018' 'came along: ANA, DEZ_007, level 12' 'knows ANA again: 77' \
    'party 2, waiting 1' 'goes on'; do
    grep -q "$line" out || { tail -30 out; echo "$edition: never '$line'"; exit 1; }
  done
done
