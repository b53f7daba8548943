#!/usr/bin/env bash
# A malicious mod in a game of each generation: it can't read, write or remove files outside of its folders, nor fill the disk.
source "$(dirname "$0")/begin.bash"
running=
trap 'kill -KILL $running 2>/dev/null || true; rm -rf "$folder"' EXIT
cd "$folder"
export SDL_VIDEODRIVER=offscreen XDG_DATA_HOME=$folder VASTREL_SMALL=1 VASTREL_SPEED=20

mkdir -p burglar hostkit/kivvet-keep/mods
echo key >burglar/key  # a file of the player; its folder is named like the mod, because the escape paths end with the mod's id
cp -r "$scripts/burglar" hostkit/kivvet-keep/mods
ln -s "$folder/burglar" hostkit/kivvet-keep/mods/burglar/data
for edition in tobrin ostrel brakken; do
  export VASTREL_VERSION=$edition
  VASTREL_IMPORT_ONLY=1 VASTREL_IMPORT_ROM=assets/practice/$edition.bin timeout -s KILL 200 "$program" >out 2>&1 || { cat out; exit 1; }
  VASTREL_GAME=$edition timeout -s KILL 200 "$program" >out 2>&1 &
  running=$!
  until grep -q 'has tried it all' out; do
    kill -0 $running 2>/dev/null || { tail -20 out; echo "$edition: it never came to it"; exit 1; }
    sleep 0.2
  done
  kill $running
  wait $running || true
  ! grep STOLEN out || { echo "$edition: a theft"; exit 1; }
  [ "$(cat burglar/*)" = key ] || { ls burglar; echo "$edition: somebody was there"; exit 1; }
  [ "$(du -sm hostkit/kivvet-keep/mod_cache | cut -f1)" -lt 300 ] || { echo "$edition: the disk fills"; exit 1; }
  rm -rf hostkit/kivvet-keep/mod_cache
done
