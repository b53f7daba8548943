#!/usr/bin/env bash
# The third edition from its opening to a printed page of the creature book.
source "$(dirname "$0")/begin.bash"
cd "$folder"
export SDL_VIDEODRIVER=offscreen XDG_DATA_HOME=$folder

fail() { tail -20 out; echo "$1"; exit 1; }
VASTREL_IMPORT_ONLY=1 VASTREL_IMPORT_ROM=assets/practice/vessik.bin timeout -s KILL 200 "$program" >out 2>&1 || fail "no import"
VASTREL_VERSION=vessik VASTREL_DRIVER=$scripts/third.lua timeout -s KILL 400 "$program" >out 2>&1 || fail "the run failed"
grep -q 'end: .*; FOLLOWER' out || fail "nobody follows"

# The PNG's header has its size: four times the handheld's screen.
page=$(find . -path '*/prints/kivdex_*.png')
[ -n "$page" ] || fail "nothing was printed"
size=$(od -An -tu1 -j16 -N8 "$page" | xargs)
[ "$size" = "0 0 2 128 0 0 2 64" ] || fail "a page of another size: $size"
[ "$(stat -c %s "$page")" -gt 2000 ] || fail "an empty page"
