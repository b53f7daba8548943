# Every test here begins with this. It sets `program`, `scripts` (this folder), `folder` (temporary, removed at the end) and `pictures` (the
# second argument: a folder that keeps them), and drops the developer's own settings.
set -euo pipefail
program=$(realpath "$1")
scripts=$(realpath "$(dirname "$0")")
pictures=${2:+$(mkdir -p "$2" && realpath "$2")}
folder=$(mktemp -d)
trap 'rm -rf "$folder"' EXIT
unset VASTREL_IDENTITY DISPLAY WAYLAND_DISPLAY
