#!/usr/bin/env bash
# A game on a watch: touch gestures have the whole screen, and the game's texts are in the watch's language.
source "$(dirname "$0")/begin.bash"
script=$scripts/watch.lua
cd "$folder"
export SDL_VIDEODRIVER=offscreen XDG_DATA_HOME=$folder VASTREL_WATCH=1 VASTREL_VERSION=brakken

fail() { echo "$1"; cat out; exit 1; }
says() { grep -qF -- "$1" out || fail "it never said \"$1\""; }

VASTREL_IMPORT_ONLY=1 VASTREL_IMPORT_ROM=assets/practice/brakken.bin timeout 200 "$program" >out 2>&1 || fail "no import"
VASTREL_LOCALE=en VASTREL_DRIVER=$script timeout 200 "$program" >out 2>&1 || fail "it failed"
says "[watch] win 480x480  px 480x480"
says "the trunk says: A trunk full"

# The texts that a cartridge in another language has left.
home=hostkit/kivvet-keep
mkdir -p $home/watchlang $home/watchlang-cache/fr
printf '{}' >$home/watchlang/recipe_fr.json
cat >$home/watchlang-cache/fr/text.tdat <<'TEXT'
local E = {}
do (function(E)
E[1]={"BK_PLAYERS_HOUSE_2F.trunk#1","g3:08000100",{{["t"]="text",["s"]="Une malle pleine",},},}
end)(E) end
local M = {["stamp"]="1:fr:2",["lang"]="fr",}
return { meta = M, entries = E }
TEXT
VASTREL_LOCALE=fr-FR VASTREL_DRIVER=$script timeout 200 "$program" >out 2>&1 || fail "it failed"
says "the trunk says: Une malle pleine"
