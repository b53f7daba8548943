#!/usr/bin/env bash
# The first errand by touch alone, with several fingers at once, on the on-screen pad and on the skin that ships: at the end no button is
# held.
source "$(dirname "$0")/begin.bash"
cd "$folder"
export XDG_DATA_HOME=$folder SDL_VIDEODRIVER=offscreen VASTREL_SMALL=1 VASTREL_TOUCH=1
cp "$scripts"/*.lua .
echo 'return {speed = 200}' >settings.lua
home=hostkit/kivvet-keep

VASTREL_IMPORT_ONLY=1 VASTREL_IMPORT_ROM=assets/practice/tobrin.bin timeout 200 "$program" >out 2>&1 || { cat out; exit 1; }
for skin in "" pebble; do
  echo "return {touchControls = {skin = \"$skin\"}}" >$home/options.tdat
  VASTREL_DRIVER=fingers.lua timeout 200 "$program" >out 2>&1 || { tail -20 out; echo "on the skin \"$skin\""; exit 1; }
  grep -q 'end: HOME_TOWN' out
  rm $home/save.tdat*  # the next run begins a new game, too
done
