# The cable club's tests begin with this: it starts a relay of their own, and makes the save that all players start from.
source "$(dirname "$0")/begin.bash"
trap 'kill $relay 2>/dev/null || true; rm -rf "$folder" 2>/dev/null || true' EXIT
export VASTREL_SMALL=1 SDL_VIDEODRIVER=dummy VASTREL_RELAY=127.0.0.1:$((20000 + RANDOM % 12000))
"$program" --relay --port ${VASTREL_RELAY#*:} &
relay=$!

run() { # DRIVER SETTINGS: in the player's own folder
  echo "return {$2}" >settings.lua
  VASTREL_DRIVER=$1 timeout -s KILL 250 "$program" >>out 2>&1 || { { tail -8 out; echo "$PWD: $1 failed"; } >&2; exit 1; }
}
begin() { # EDITION
  export VASTREL_VERSION=$1 XDG_DATA_HOME=$folder/$1/begun
  mkdir -p "$XDG_DATA_HOME"
  cd "$XDG_DATA_HOME"
  cp "$scripts"/*.lua .
  VASTREL_IMPORT_ONLY=1 VASTREL_IMPORT_ROM=assets/practice/$1.bin timeout 200 "$program" >out 2>&1 || { cat out >&2; exit 1; }
  run gen3_opening.lua 'speed = 200'
  cd ..
}
play() { # DRIVER NAME SETTINGS
  [ -d "$2" ] || cp -r begun "$2"
  cd "$2"
  export XDG_DATA_HOME=$PWD VASTREL_DRIVER_PACED=1  # real-time pacing: programs that meet run equally fast
  run "$1" "name = '$2', $3"
}
told() { grep -h 'play: ' "$@" | sed 's/.*play: //'; }
clean() { # OUTPUT…: fails if the output reports an error
  ! grep -h 'nobody built the special\|unknown command\|failed:\|\[error\]\|desync' "$@" >&2
}
