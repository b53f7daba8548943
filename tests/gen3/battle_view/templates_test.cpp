// What a cartridge adds to particles where the program's own table leaves something open.
#include <gtest/gtest.h>

#include "base/json.hpp"
#include "gen3/battle_view/anim_pack.hpp"

namespace gen3 {

TEST(PackTemplates, CompleteTheProgramsOwn) {
  // The labels tell which number belongs to which name: tag_idx 6 goes with SEED, so tileTag
  // 10006, which is 10000 + 6, becomes SEED, and paletteTag 10000 becomes BONE.
  const Value data = *Json::decode(R"({
    "labels": {"ANY": [{"op": "loadspritegfx", "tag": "SEED", "tag_idx": 6}, {"op": "loadspritegfx", "tag": "BONE", "tag_idx": 0}]},
    "nativeTemplates": {
      "gSproutSpriteTemplate": {"tileTag": 10006, "paletteTag": 10000, "oam": {"w": 16, "h": 32, "affineMode": 1, "objMode": 1, "priority": 1},
        "anims": [[{"op": "frame", "tile": 8, "duration": 3, "hFlip": true}, {"op": "jump", "target": 0}], [{"op": "explode"}]],
        "affineAnims": [[{"op": "frame", "xScale": 16, "yScale": -16, "rotation": -128, "duration": 200}, {"op": "loop", "count": 2}]]},
      "gBonemerangSpriteTemplate": {"tileTag": 10000, "oam": {"w": 32, "h": 32, "affineMode": 0}},
      "gAngerMarkSpriteTemplate": {"tileTag": 10000, "oam": {"w": 8, "h": 8}, "affineAnims": [[{"op": "end"}]]}}})");
  AnimPack pack(data.table(), [](const std::string&) { return std::nullopt; });
  const SpriteTemplate* sprout = pack.look("gSproutSpriteTemplate");
  ASSERT_TRUE(sprout);
  // The same address again: a template is made once and then kept by the pack.
  EXPECT_EQ(sprout, pack.look("gSproutSpriteTemplate"));
  EXPECT_EQ(sprout->tag, "SEED");
  EXPECT_EQ(sprout->pal, "BONE");
  EXPECT_EQ(sprout->w, 16);
  EXPECT_EQ(sprout->priority, 1);
  EXPECT_TRUE(sprout->turns && sprout->blend);
  // The unknown command of the second list is dropped, but the list itself stays, so the count is
  // still 2.
  ASSERT_EQ(sprout->anims.size(), 2u);
  EXPECT_TRUE(sprout->anims[0][0].h);
  EXPECT_EQ(sprout->anims[0][1].op, FrameCmd::Jump);
  EXPECT_TRUE(sprout->anims[1].empty()) << "a command that nobody knows";
  EXPECT_EQ(sprout->affine[0][0].rot, -128);

  const SpriteTemplate* bone = pack.look("gBonemerangSpriteTemplate");  // the program's own lists win
  EXPECT_EQ(bone->tag, "BONE");
  // The cartridge says affineMode 0 and has no affine lists, so both must come from the program.
  EXPECT_TRUE(bone->turns);
  EXPECT_EQ(bone->affine.size(), 1u);
  const SpriteTemplate* anger = pack.look("gAngerMarkSpriteTemplate");  // where the program has none, the cartridge's are used
  // By the cartridge it would be BONE and 8 wide; only the affine list is taken from there.
  EXPECT_EQ(anger->tag, "ANGER");
  EXPECT_EQ(anger->w, 16);
  EXPECT_EQ(anger->affine.size(), 1u);
  EXPECT_FALSE(pack.look("gNobody"));
}

}  // namespace gen3
