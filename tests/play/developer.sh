#!/usr/bin/env bash
# Edits a mod while the game runs, in each generation: F5 loads it, the player stays where he is, and no save is written.
source "$(dirname "$0")/begin.bash"
cd "$folder"
export SDL_VIDEODRIVER=offscreen XDG_DATA_HOME=$folder VASTREL_SMALL=1 VASTREL_DEV=1

mod=hostkit/kivvet-keep/mods/edited
mkdir -p $mod
echo '{"api": 3, "targets": ["gen1", "gen2", "gen3"]}' >$mod/manifest.json
for edition in tobrin ostrel brakken; do
  export VASTREL_VERSION=$edition
  VASTREL_IMPORT_ONLY=1 VASTREL_IMPORT_ROM=assets/practice/$edition.bin timeout -s KILL 200 "$program" >out 2>&1 || { cat out; exit 1; }
  echo 'return function(mod) mod.registries.moves.patch("TACKLE", {power = 41}) end' >$mod/main.lua
  VASTREL_DRIVER=$scripts/developer.lua timeout -s KILL 200 "$program" >out 2>&1 &
  until grep -q 'edit the mod' out || ! kill -0 $! 2>/dev/null; do sleep 0.1; done
  sed -i 's/41/77/' $mod/main.lua
  wait $! || { tail -20 out; exit 1; }
  grep -q '77 at last' out || { tail -20 out; exit 1; }
  [ -z "$(find hostkit -name 'save*')" ] || { echo "$edition: there is a save"; exit 1; }
  [ "$(grep -o 'stands at.*' out | sort -u | wc -l)" = 1 ] || { grep 'stands at' out; echo "$edition: the player has moved"; exit 1; }
done
