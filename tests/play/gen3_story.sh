#!/usr/bin/env bash
# Both stories of generation 3 by buttons alone, from the notice to the credits: every fight through the menus, in three parts that each
# begin with a new start of the program. A second argument names a folder that keeps pictures of the fights and the places between them.
# EDITIONS="sollow garrith velmar" plays the same stories in the editions that do not ship, STARTER=DRIZZREW with another starter.
source "$(dirname "$0")/begin.bash"
export VASTREL_BOOT_CINEMA=1 VASTREL_SMALL=1 SDL_VIDEODRIVER=offscreen

for VASTREL_VERSION in ${EDITIONS:-brakken torvane}; do
  export VASTREL_VERSION
  mkdir "$folder/$VASTREL_VERSION"
  cd "$folder/$VASTREL_VERSION"
  export XDG_DATA_HOME=$PWD
  cp "$scripts"/*.lua .
  story=$VASTREL_VERSION
  case $story in
    sollow) story=brakken ;;
    garrith | velmar) story=torvane && sed -i 's/TN_/GR_/g' ./*.lua ;;
  esac
  [ "$story" = "$VASTREL_VERSION" ] || "$(dirname "$program")"/make_practice hostkit/kivvet-keep "$VASTREL_VERSION"
  VASTREL_IMPORT_ONLY=1 VASTREL_IMPORT_ROM=assets/practice/$VASTREL_VERSION.bin timeout 200 "$program" >import 2>&1 || { cat import >&2; exit 1; }
  for part in 1 2 3; do
    echo "return {speed = 200, story = '$story', part = $part${STARTER:+", starter = '$STARTER'"}${pictures:+", pictures = '$VASTREL_VERSION-$part'"}}" >settings.lua
    rm -rf before && cp -r hostkit before
    for try in 1 2; do  # the scripted player may lose its way once (`driver error`) and is tried again; a crash or a hang fails at once
      arrived=
      VASTREL_DRIVER=gen3_story.lua timeout -s KILL 200 "$program" >out 2>&1 && arrived=1
      if grep 'nobody built the special\|unknown command\|failed:\|\[error\]' out >&2; then tail -20 out >&2; exit 1; fi
      [ -z "$arrived" ] || break
      { tail -20 out; echo "$VASTREL_VERSION: part $part failed"; } >&2
      [ $try = 1 ] && grep -q '^driver error: ' out || exit 1
      rm -rf hostkit && cp -r before hostkit
    done
    [ -z "$pictures" ] || mv ./*.png "$pictures"
    grep -o 'play: .*' out
  done
done
