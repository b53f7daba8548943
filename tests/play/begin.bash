# What every run here begins with: the `program`, these `scripts`, a `folder` that goes when the run does, and none of the developer's own
# settings. A second argument names a folder that keeps the `pictures`.
set -euo pipefail
program=$(realpath "$1")
scripts=$(realpath "$(dirname "$0")")
pictures=${2:+$(mkdir -p "$2" && realpath "$2")}
folder=$(mktemp -d)
trap 'rm -rf "$folder"' EXIT
unset VASTREL_IDENTITY DISPLAY WAYLAND_DISPLAY
