#!/usr/bin/env bash
# The whole story by buttons, with a talk to everybody on the way. Every stage ends with a save that is loaded again, the later ones run in
# a new start of the program. Prints time, memory and place.
source "$(dirname "$0")/begin.bash"
cp "$scripts"/*.lua "$folder"
cd "$folder"
export XDG_DATA_HOME=$PWD SDL_VIDEODRIVER=offscreen VASTREL_SMALL=1
for edition in tobrin vessik; do
  VASTREL_VERSION=$edition VASTREL_IMPORT_ONLY=1 VASTREL_IMPORT_ROM=assets/practice/$edition.bin timeout 200 "$program" >import 2>&1 || { cat import; exit 1; }
done

begin=$EPOCHREALTIME
report() {
  local pid line memory
  while read -r line; do
    case $line in
      "pid "*) pid=${line#pid } ;;
      *"[driver] play: "*)
        memory=$(awk '/VmRSS/ { printf "%d", $2 / 1024 }' "/proc/$pid/status" 2>/dev/null || true)
        awk -v a="$begin" -v b="$EPOCHREALTIME" -v m="${memory:-?}" -v t="${line#*play: }" 'BEGIN { printf "%5.1f s %4s MB  %s\n", b - a, m, t }'
        ;;
    esac
  done
}
run() { # NAME SETTINGS
  echo "return {speed = 200, $2}" >settings.lua
  VASTREL_DRIVER=story.lua timeout -s KILL 200 bash -c 'echo "pid $$"; exec "$0"' "$program" 2>&1 | tee "$1" | report ||
    { tail -20 "$1"; echo "the story stops here"; exit 1; }
}

run first 'last = 9, curious = true'
run second 'again = true, curious = true'
run third 'again = true'
[ "$(grep -o 'end: .*' second)" = "$(grep -o 'end: .*' third)" ] || { grep -h 'end: ' second third; echo "the save goes on elsewhere"; exit 1; }

export VASTREL_VERSION=vessik  # the third edition tells it differently
run companion 'opening = "third"'
if grep -h 'needs a script\|leads nowhere\|no way from' first second companion; then exit 1; fi
