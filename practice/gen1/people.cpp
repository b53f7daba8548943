/*
 * Draws the walking figures and writes them to the cartridge, with the table that names their
 * pictures. People are put together from a head and a body, animals and the follower come as three
 * whole views, and single things fill one cell of 16 by 16. Each drawing starts out filled with
 * NOTHING and goes through closed before it is written, which checks the outline and then turns
 * NOTHING into white. An open outline throws, and as nothing here catches it, the sprites table is
 * not written then.
 */
#include "practice/gen1/people.hpp"

#include <stdexcept>

#include "practice/brush.hpp"
#include "practice/doll.hpp"
#include "practice/gen1/tables.hpp"

namespace practice::gen1 {
namespace {

// head and body are names for headOf and bodyOf, so one drawing can serve several people: RIVAL
// and BOY differ in the head but share the trousers.
struct Sprite {
  std::string_view id, head, body;
  int index;  // picks the colours: 0 red, 1 blue, 2 brown, 4 green
};
// The id gives both the path of the picture and the key in the table, so it must not occur twice.
constexpr Sprite SPRITES[] = {
    {"PLAYER", "bobble_hat", "trousers", 0},
    {"PLAYER_BICYCLE", "bobble_hat", "bicycle", 0},
    {"PLAYER_SURFING", "bobble_hat", "teacup", 0},
    {"RIVAL", "flat_cap", "trousers", 1},
    {"MENTOR", "straw_hat", "white_coat", 2},
    {"MOTHER", "bun", "apron", 10},
    {"SISTER", "long_hair", "dress", 1},
    {"GIRL", "pigtails", "dress", 20},
    {"BOY", "tousled", "trousers", 7},
    {"OLD_MAN", "bald", "trousers", 12},
    {"WOMAN", "headscarf", "dress", 15},
    {"NURSE", "bonnet", "apron", 30},
    {"CLERK", "visor", "apron", 18},
    {"SCIENTIST", "glasses", "white_coat", 27},
    {"FISHER", "bucket_hat", "trousers", 23},
    {"GAMBLER", "bowler", "dark_coat", 34},
    {"KITE_BOY", "paper_hat", "trousers", 40},
    {"GARDENER", "cabbage", "dress", 32},
    {"DIGGER", "miner", "trousers", 45},
    {"SCOUT", "scout", "trousers", 42},
    {"BOSS", "slick", "dark_coat", 37},
    {"GYM_GUIDE", "visor", "trousers", 50},
};

// For the edition in which the player may be a girl.
constexpr Sprite GIRL[] = {
    {"PLAYER_GIRL", "pigtails", "trousers", 0},
    {"PLAYER_BICYCLE_GIRL", "pigtails", "bicycle", 0},
    {"PLAYER_SURFING_GIRL", "pigtails", "teacup", 0},
};

// Frames 0 to 2 stand and 3 to 5 step, both in the order front, back, left. So frame % FACINGS
// gives the view, and frame 4 is the step seen from behind.
constexpr int FRAMES = 6, FACINGS = 3;
// Marks cells where nothing is drawn. It has to differ from white, which is 0, until the outline
// has been checked.
constexpr uint8_t NOTHING = 4;

// Closes the outline of a figure: white that touches the outside would be transparent.
Picture closed(std::string_view id, Picture sheet) {
  // White at (5, 20) needs something drawn, white or darker, to its left, right, top and bottom;
  // diagonals do not count. If it is open, the error says 5,4 of frame 1, since 20 % 16 is 4 and
  // 20 / 16 is 1.
  for (int y = 0; y < sheet.height; ++y) {
    for (int x = 0; x < sheet.width; ++x) {
      if (sheet.at(x, y) != 0) continue;
      // inside is asked first, so that at is not called for a cell beyond the sheet. White on the
      // border of the sheet thus counts as open.
      for (auto [i, j] : {std::pair{-1, 0}, {1, 0}, {0, -1}, {0, 1}})
        if (!sheet.inside(x + i, y + j) || sheet.at(x + i, y + j) == NOTHING)
          throw std::runtime_error(std::string(id) + ": open at " + std::to_string(x) + "," + std::to_string(y % 16) + " of frame " +
                                   std::to_string(y / 16));
    }
  }
  // This has to wait for the whole check: once NOTHING is 0, it cannot be told from white.
  for (uint8_t& shade : sheet.shades) shade = shade == NOTHING ? 0 : shade;
  return sheet;
}

Picture personSheet(const Sprite& sprite) {
  // With the free column, view n starts at n * 17: three heads take 51 columns and six bodies 102.
  // Heads of 10 rows and bodies of 6 fill the 16 rows of a frame.
  Picture heads(51, 10, NOTHING), bodies(102, 6, NOTHING), sheet(16, 16 * FRAMES, NOTHING);
  stamp(heads, 0, 0, headOf(sprite.head));
  stamp(bodies, 0, 0, bodyOf(sprite.body));
  // Copies 16 columns from fromX, which leaves out the free one, and lets cells with NOTHING keep
  // what the sheet has.
  auto lay = [&](const Picture& from, int fromX, int y) {
    for (int j = 0; j < from.height; ++j)
      for (int i = 0; i < 16; ++i)
        if (uint8_t shade = from.at(fromX + i, j); shade != NOTHING) sheet.set(i, y + j, shade);
  };
  // Heads do not step, so frames 3 to 5 use the three heads again. Frame 4 takes its body from
  // column 68 and its head from column 17, and lays them at rows 74 and 64.
  for (int frame = 0; frame < FRAMES; ++frame) {
    lay(bodies, frame * 17, frame * 16 + 10);
    lay(heads, frame % FACINGS * 17, frame * 16);
  }
  return closed(sprite.id, sheet);
}

// rows holds the drawing itself: one cell in THINGS, three views side by side for animals and the
// follower.
struct Thing {
  std::string_view id;
  int index;
  std::string_view rows;
};
constexpr Thing THINGS[] = {
    {"BALL", 60, R"(
      ####
     #    #
    ########
   #..+..+.-#
  #.++.++.++-#
  #+..+..+..+#
 #..++.++.++--#
 #.+.#####..+-#
 #++.#..-#++.+#
 #..+#.--#..+-#
  #.+####++.+#
  #+..+..+.-+#
   #-++-++-+#
    ########
   ++++++++++)"},
    {"KIVDEX", 64, R"(



   ##########
  #.+++++++##
  #.++##+++##+
  #.+#..#++##+
  #.+#..#++##+
  #.++##+++##+
  #.+++++++##+
  #.++...++##+
  #.+++++++##+
  ###########+
  #........-#+
  ###########+
   +++++++++)"},
    {"PAPER", 63, R"(



   ###########
  #...#...#...#
  #.--#.+.#.-.#
  #.-.#.++#..-#
  #...#..+#.-.#
  #.#.#...#...#
  #..##.-.#+..#
  #...#.--#++.#
  #...#...#...#
   ###########
    ++++++++++)"},
    {"BOULDER", 65, R"(
     #####
   ##...--##
  #..----+-+#
 #..--+---+++#
 #.---+--+-++#
#.--+--+---++##
#.-+++----+-+##
#--------++++##
#--+--+---+-+##
#+--+----+-++##
 #+---+-+-++##
 #++--+--++###
  ##+++-+++##
   #########
  ++++++++++++)"},
};

// Small animals: from the front, from behind, from the left. They hop along.
constexpr Thing ANIMALS[] = {
    {"MOUSE", 63, R"(

   ##      ##       ##      ##         ##  ##
  #--######--#     #++######++#       #--##--#
  #-+......+-#     #++......++#      ##.--..-##
   #........#       #........#      #........#
   #.#....#.#       #........#     #.#.......#
   #.#.##.#.#       #........#     ##........#
   ##......##       ##......##      ##.....###
  #+#+++++#+#       #++++++++#       #++++++++##
  #.#......#.#      #........#       #..........#
  #+++++++++#       #++++++++#       #+++++++++++#
   #........#       #........#        #..........#
   #++++++++#       #++++++++#        #++++++++##
    ########         ########          ########

)"},
    {"BIRD", 1, R"(


      ####             ####            ####
     #....#           ######          #.####
    #..#..##         ########        #..#####
    #.#..#.#         ########       ##.#.####
    #..++..#         #.######      #++#...###
   ##..#+..##       ##......##      ##....##
  #-#.####.#-#     #--------+-#      #...#---##
  #-##.##.##-#     #-+------+-#      #..#-----+#
  #--#.--.#--#     #--+----+--#      #..#--+---+#
   ##......##       ##--++--##        #..#--++##
    #-....-#         #------#          #...---#
     ######           ######            ######
      #  #             #  #              # #
     ##  ##           ##  ##            ## ##)"},
    {"BEAR", 2, R"(
   ##      ##       ##      ##          ##  ##
  #--######--#     #--######--#        #--##--#
  #-+------+-#     #-+------+-#       ##-----+#
   #--------#       #--------#       #--------#
   #-#-..-#-#       #--------#      #-#-------#
   #-#.##.#-#       #--------#     ##.--------#
   #--....--#       #--------#     #...------#
    ########         ########       ##########
  ##--------##     ##--------##      #-----+--#
 #--#-####-#--#   #--#------#--#    #--#----+--#
 #--##.+.+##--#   #--#------#--#    #--##----+-#
  ##-#+.+.#-##     ##---..---##      ##+#----+-#
   #--####--#       #---..---#        #.#---+--##
   #--#--#--#       #--#--#--#        ##---#--+#
    ##+##+##         ##+##+##          #-+##-+#
     ##  ##           ##  ##           ########)"},
};

// Its index is used as it stands. BALL has 60 as well, but moves to 70 whenever the follower is
// written.
constexpr Thing FOLLOWER = {"FOLLOWER", 60, R"(

       # #              # #             # #
       #-#              #-#             #-#
     ##--##           ##--##          ##--##
    #------#         #------#        #------#
   #--------#       #--------#       #-------#
   #-#----#-#       #--------#      ##-#-----#
   #-#-##-#-#       #--------#     #++#------# # #
   #--#++#--#       #--------#      ##-------# # #
    #--##--#         #------#         #------####
   ##------##       ##--##--##       #--+----##+#
  #-#------#-#     #-#-#--#-#-#      #--++++--#+#
  #+#------#+#     #+##-++-##+#      #---++---##
   ###----###       ##-++++-##        #------#
     ######           ######           ######
    +++  +++         +++  +++          +++ +++)"};

// The hop is made from the standing views: frames 3 to 5 take rows 1 to 15 and lay them one pixel
// higher. What is drawn in row 0 is missing there, and the outline must be closed without it.
Picture animalSheet(const Thing& animal) {
  Picture views(51, 16, NOTHING), sheet(16, 16 * FRAMES, NOTHING);
  stamp(views, 0, 0, animal.rows);
  for (int frame = 0; frame < FRAMES; ++frame)
    sheet.paste(views.part(frame % FACINGS * 17, frame < FACINGS ? 0 : 1, 16, frame < FACINGS ? 16 : 15), 0, frame * 16);
  for (int y = FACINGS * 16 + 15; y < sheet.height; y += 16)
    for (int x = 0; x < 16; ++x) sheet.set(x, y, NOTHING);
  return closed(animal.id, sheet);
}

}  // namespace

void writePeople(Cartridge& cartridge) {
  static constexpr int PEOPLE = 60, MORE_PEOPLE = 10;  // the third edition's own come before the things
  auto sprites = table();
  auto add = [&](std::string_view id, int index, const Picture& sheet) {
    std::string path = "sprites/" + lower(id);
    cartridge.picture(path, sheet, Cartridge::Clear::Edge);
    sprites->set(id, table({{"image", "assets/generated/" + path + ".png"}, {"index", index}}));
  };
  // With a follower, indices from 60 on make room for ten more: PAPER goes from 63 to 73, while
  // BIRD stays at 1.
  auto place = [&](int index) { return index + (cartridge.hasFollower() && index >= PEOPLE ? MORE_PEOPLE : 0); };
  for (const Sprite& sprite : SPRITES) add(sprite.id, sprite.index, personSheet(sprite));
  if (cartridge.edition() == "nevrin")
    for (const Sprite& sprite : GIRL) add(sprite.id, sprite.index, personSheet(sprite));
  for (const Thing& thing : THINGS) {
    Picture sheet(16, 16, NOTHING);
    stamp(sheet, 0, 0, thing.rows);
    add(thing.id, place(thing.index), closed(thing.id, sheet));
  }
  for (const Thing& animal : ANIMALS) add(animal.id, place(animal.index), animalSheet(animal));
  if (cartridge.hasFollower()) add(FOLLOWER.id, FOLLOWER.index, animalSheet(FOLLOWER));
  // Two cells high and written as a picture only; it gets no entry in sprites.
  Picture doll(16, 32, NOTHING);
  stamp(doll, 0, 0, DOLL);
  cartridge.picture("sprites/monster", closed("doll", doll), Cartridge::Clear::Edge);
  cartridge.data("sprites", sprites);
}

}  // namespace practice::gen1
