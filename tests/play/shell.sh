#!/usr/bin/env bash
# The program as it is started from a shell: an import, a game and the way back from it, and scripts that fail.
source "$(dirname "$0")/begin.bash"
cd "$folder"
export SDL_VIDEODRIVER=offscreen XDG_DATA_HOME=$folder

fail() { echo "$1"; cat out; exit 1; }
# expect STATUS TEXT VARIABLES…: runs the program, which must exit with that status and print that text.
expect() {
  local status=$1 text=$2 got=0
  shift 2
  env "$@" timeout 200 "$program" >out 2>&1 || got=$?
  [ $got = "$status" ] || fail "status $got instead of $status: $*"
  grep -qF -- "$text" out || fail "it never said \"$text\": $*"
}

expect 1 "no cartridge of 'tobrin'" VASTREL_DRIVER="$scripts/shell.lua"
expect 0 "imported tobrin" VASTREL_IMPORT_ONLY=1 VASTREL_IMPORT_ROM=assets/practice/tobrin.bin
expect 0 "imported vessik" VASTREL_IMPORT_ONLY=1 VASTREL_IMPORT_ROM=assets/practice/vessik.bin

# Where nothing can be drawn, the program says so and ends, instead of waiting.
expect 1 "cannot draw on this machine" SDL_VIDEODRIVER=x11 DISPLAY=:9977

# What a mod printed, and its error, are kept for reading after the game.
mods=hostkit/kivvet-keep/mods
mkdir -p $mods/chatty
echo '{"id": "chatty", "api": 3}' >$mods/chatty/manifest.json
echo 'return function() print("good morning"); error("and good night") end' >$mods/chatty/main.lua

# The script meets the launcher after a game was left. The way back starts a new process or, where that is impossible, begins anew in the
# old one.
for package in "" "APPIMAGE=$folder/nowhere"; do
  touch hostkit/kivvet-keep/relaunch_to_launcher.txt
  expect 0 "play: launcher, page about" VASTREL_DRIVER="$scripts/shell.lua" $package
  grep -q "play: in the game" out || fail "no game was played"
  for picture in shelf.png game.png; do [ "$(head -c 4 $picture | tail -c 3)" = PNG ] || fail "no picture $picture"; done
  rm shelf.png game.png
  [ ! -e hostkit/kivvet-keep/relaunch_to_launcher.txt ] || fail "the hand-off stayed"
  for words in "good morning" "main.lua:1: and good night"; do
    grep -qF "$words" hostkit/kivvet-keep/mod_report.tdat || fail "nobody kept \"$words\""
  done
done

# Started alone, the save editor ends the program when it is closed.
cat >editor.lua <<'LUA'
return function(game)
  coroutine.yield()
  print("alone: " .. game.screen)
  assert(game:press("back"))
  for _ = 1, 60 do coroutine.yield() end
  error("it stayed")
end
LUA
expect 0 "alone: editor" VASTREL_EDITOR=1 VASTREL_DRIVER=editor.lua

# A save from before there were slots is edited in place.
old=$folder/hostkit/kivvet-keep/save.tdat
echo 'return {version = "tobrin", player = {name = "ANA"}}' >"$old"
echo 'return function(game) coroutine.yield(); assert(game:press("page:party"), "nothing to edit") end' >old.lua
VASTREL_DRIVER=old.lua timeout 200 "$program" --editor --save "$old" >out 2>&1 || fail "the editor did not open a file"
[ -e "$old" ] || fail "the file went elsewhere"

echo 'return function() coroutine.yield(); error("so it goes") end' >broken.lua
expect 1 "so it goes" VASTREL_DRIVER=broken.lua
echo 'return 5' >wrong.lua
expect 3 "script error: wrong.lua returns no function" VASTREL_DRIVER=wrong.lua
expect 1 "autopilot" VASTREL_AUTOPILOT=1
