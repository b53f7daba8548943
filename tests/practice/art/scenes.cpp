/*
 * Turns drawings made of letters into sheets of 8 by 8 tiles and gives each battle sheet the name
 * it is stored under. `tiles` puts every drawing at the place its number asks for.
 */
#include "practice/art/draw_scenes.hpp"

namespace practice {

Picture tiles(int width, int height, std::initializer_list<Tile> all, int first) {
  Picture sheet(width, height);
  // Numbers run row by row from `first`. In the 128 wide status sheet, which starts at 0x60, a row
  // has 16 tiles, so 0x73 is the 19th after the first: column 3, row 1, pixel (24, 8).
  for (const Tile& tile : all) sheet.paste(drawn(tile.rows), (tile.number - first) % (width / 8) * 8, (tile.number - first) / (width / 8) * 8, true);
  return sheet;
}

namespace {

// The lines of the status boxes are one thread: from a needle on the player's side, to a button on the other.
Picture hud() {
  return tiles(128, 16, {{0x6E, R"(
#
#
#  #  #
#  #  #
#  #  #
#   ##
###  #)"},
                         {0x6F, R"(

    ###
#### ###
    ###)"},
                         {0x73, "#\n#\n#\n#\n#\n#\n#\n#"},
                         {0x74, "#\n#\n ########"},
                         {0x76, "\n\n########"},
                         {0x77, "#\n#"},
                         {0x78, R"(
   ###
  #   #
### # #
  #   #
   ###)"}}, 0x60);
}

Picture balls() {
  return tiles(32, 8, {{0, R"(
   #
  # #
 #####
#.-.-+#
#-.-.+#
#.-.++#
 #####)"},
                       {1, R"(
   #
  # #
 #####
#+#+#+#
#++#++#
#+#+#+#
 #####)"},
                       {2, R"(



 #   #
  # #
 #####
#+-+-+#)"},
                       {3, R"(



  ---
 -   -
 -   -
  ---)"}});
}

}  // namespace

std::vector<Artwork> sceneArt() { return {{"battle/hud", hud()}, {"battle/balls", balls()}, {"battle/anim0", ballTiles()}, {"battle/anim1", moveTiles()}}; }

}  // namespace practice
