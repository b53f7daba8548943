#!/usr/bin/env bash
# The first errand by touches alone, several fingers at once: at the end nothing is held.
set -euo pipefail
program=$(realpath "$1")
scripts=$(realpath "$(dirname "$0")")
folder=$(mktemp -d)
trap 'rm -rf "$folder"' EXIT
cd "$folder"
export XDG_DATA_HOME=$folder SDL_VIDEODRIVER=dummy VASTREL_TOUCH=1
unset VASTREL_IDENTITY DISPLAY WAYLAND_DISPLAY
cp "$scripts"/*.lua .
echo 'return {speed = 1}' >settings.lua  # touches arrive once a frame
VASTREL_IMPORT_ONLY=1 VASTREL_IMPORT_ROM=assets/practice/tobrin.bin timeout 120 "$program" >out 2>&1 || { cat out; exit 1; }
VASTREL_DRIVER=fingers.lua timeout 120 "$program" >out 2>&1 || { tail -20 out; exit 1; }
grep -q 'end: HOME_TOWN' out
