#!/usr/bin/env bash
# The storage box in the whole program: a creature moves from a save into one of another generation, and comes back unchanged.
source "$(dirname "$0")/begin.bash"
cd "$folder"
export SDL_VIDEODRIVER=offscreen XDG_DATA_HOME=$folder

for edition in tobrin torvane; do
  VASTREL_IMPORT_ONLY=1 VASTREL_VERSION=$edition VASTREL_IMPORT_ROM=assets/practice/$edition.bin "$program" >out 2>&1 || { cat out; exit 1; }
done
saves=hostkit/kivvet-keep/saves
mkdir -p $saves/tobrin $saves/torvane
creature='otId = 7, ot = "LEO", level = 5, exp = 135, dvs = { attack = 9, defense = 8, speed = 8, special = 8, hp = 8 }, statExp = {}'
max='      [1] = {
        dvs = {
          attack = 9,
          defense = 8,
          hp = 8,
          special = 8,
          speed = 8,
        },
        exp = 135,
        level = 5,
        moves = {
          [1] = {
            id = "TACKLE",
            pp = 9,
          },
        },
        nickname = "MAX",
        ofAMod = "ribbon",
        ot = "LEO",
        otId = 7,
        species = "STARTER_FIRE",
        statExp = {},
      },'
cat >$saves/tobrin/slot1.tdat <<END
return { version = "tobrin", meta = { format = 5, mods = {} }, player = { name = "LEO", id = 7 },
  party = { [1] = { species = "STARTER_GRASS", moves = { [1] = { id = "TACKLE", pp = 9 } }, $creature } },
  boxes = { [1] = {
$max
  } } }
END
cat >$saves/torvane/slot1.tdat <<END
return { version = "torvane", generation = 3, engine = "game3", meta = { format = 5, mods = {} }, name = "EVA", trainerId = 100, secretId = 200,
  party = { [1] = { species = 4, personality = 5, exp = 135, level = 5, hp = 9, maxHp = 20, otId = 100, otSecretId = 200, otName = "EVA", moves = { [1] = 33 }, pp = { [1] = 9 } } },
  storage = { currentBox = 1, boxes = {} } }
END
touch hostkit/kivvet-keep/relaunch_to_launcher.txt
VASTREL_DRIVER="$scripts/box.lua" timeout 200 "$program" >out 2>&1 || { cat out; exit 1; }
grep -q "play: home again" out || { echo "it never came home"; cat out; exit 1; }
[[ "$(<$saves/tobrin/slot1.tdat)" == *"$max"* ]] || { echo "MAX is not in his save as he was"; cat $saves/tobrin/slot1.tdat; exit 1; }
[ "$(grep -c 'nickname = "MAX"' $saves/tobrin/slot1.tdat)" = 1 ] || { echo "MAX is there twice"; exit 1; }
! grep -q '"MAX"' $saves/torvane/slot1.tdat || { echo "MAX is there twice"; exit 1; }
