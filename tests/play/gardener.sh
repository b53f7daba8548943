#!/usr/bin/env bash
# The mods of docs/modding.md in games of generations 1 and 2.
source "$(dirname "$0")/begin.bash"
cd "$folder"
export SDL_VIDEODRIVER=offscreen XDG_DATA_HOME=$folder VASTREL_SMALL=1

mkdir -p hostkit/kivvet-keep/mods
cp -r "$scripts/gardener" "$scripts/../mods/example" hostkit/kivvet-keep/mods/
mkdir hostkit/kivvet-keep/mods/listener
echo '{"id": "listener", "api": 3, "targets": ["gen1", "gen2"]}' >hostkit/kivvet-keep/mods/listener/manifest.json
cat >hostkit/kivvet-keep/mods/listener/main.lua <<'TEXT'
return function(mod)
  local function tell(event) mod.log.info("hears %s", event.song) end
  mod.events.on("music.started", tell)
end
TEXT
for edition in tobrin ostrel; do
  export VASTREL_VERSION=$edition
  VASTREL_IMPORT_ONLY=1 VASTREL_IMPORT_ROM=assets/practice/$edition.bin timeout -s KILL 200 "$program" >out 2>&1 || { cat out; exit 1; }
  VASTREL_DRIVER=$scripts/gardener.lua timeout -s KILL 200 "$program" >out 2>&1 || { tail -20 out; exit 1; }
  grep -q 'herbs 2 at 120' out || { tail -20 out; echo "$edition: another gardener"; exit 1; }
  grep -q 'study true 50 true' out || { tail -20 out; echo "$edition: another student"; exit 1; }
  for song in $(if [ $edition = tobrin ]; then echo Music_House Music_WildBattle; else echo Music_Tickhaven Music_Region2WildBattle; fi); do
    grep -q "hears $song" out || { grep hears out; echo "$edition: no $song"; exit 1; }
  done
done
