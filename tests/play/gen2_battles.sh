#!/usr/bin/env bash
# Battles of generation 2 by buttons alone, each of another kind, drawn and at high speed.
source "$(dirname "$0")/begin.bash"
cd "$folder"
cp "$scripts"/*.lua .
echo 'return {speed = 100}' >settings.lua
export XDG_DATA_HOME=$folder SDL_VIDEODRIVER=offscreen VASTREL_SMALL=1 VASTREL_VERSION=ostrel

fail() { tail -20 out; echo "$1"; exit 1; }
VASTREL_IMPORT_ONLY=1 VASTREL_IMPORT_ROM=assets/practice/ostrel.bin timeout -s KILL 200 "$program" >out 2>&1 || fail "no import"
VASTREL_DRIVER=gen2_battles.lua timeout -s KILL 200 "$program" >out 2>&1 || fail "a battle went wrong"
grep -o 'battle: .*' out
grep -q 'end: all fought' out || fail "the run stopped"
