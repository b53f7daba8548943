# Fails if a room includes a header of a later room, or a generation one of another generation.
BEGIN {
  count = split("base host events core creatures save mods import display sound render touch owner gen1 gen2 gen3 box link voxel launcher shell", order, " ")
  for (i = 1; i <= count; i++) place[order[i]] = i
  # Inside a generation the same rule holds between its own rooms.
  parts["gen1"] = "session creatures battle scripts items overworld screens game"
  parts["gen2"] = "session creatures battle scripts overworld screens game"
  parts["gen3"] = "session video audio creatures items battle battle_view battle_anims scripts field screens game"
  for (g in parts) {
    n = split(parts[g], inner, " ")
    for (i = 1; i <= n; i++) partPlace[g "/" inner[i]] = i
  }
}
/^#include "/ {
  split(FILENAME, file, "/")
  split($2, path, /["\/]/)
  from = file[2]; to = path[2]
  if (!(from in place) || !(to in place)) next
  wrong = place[to] > place[from] || (from ~ /^gen/ && to ~ /^gen/ && from != to)
  if (from == to && (from in parts) && partPlace[from "/" path[3]] > partPlace[from "/" file[3]]) wrong = 1
  if (wrong) {
    printf "%s:%d: room %s may not include %s\n", FILENAME, FNR, from, $2
    bad = 1
  }
}
END { exit bad }
