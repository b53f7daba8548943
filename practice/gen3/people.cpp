/*
 * Draws the people and things of the overworld and writes each to the cartridge as a sheet of
 * frames, with its measures, palette and number. writePeople() goes through two tables, SPRITES
 * and THINGS, and takes the number that the wanted family uses. A person is put together by
 * PersonFigure from legs, coat, head and extras, with a new figure for each frame; a thing is one
 * fixed drawing. Pixels name a dye and a tone of it, so the dyes given to fiveTones() must keep
 * their order: skin, coat, legs.
 */
#include "practice/gen1/people.hpp"

#include "practice/brush.hpp"
#include "practice/gen3/emblems.hpp"
#include "practice/gen3/pictures.hpp"
#include "practice/gen3/tables.hpp"

namespace practice::gen3 {
namespace {

// Standing, the head takes rows 11 to 20, the coat 20 to 26 and the legs 27 to 31.
constexpr int PERSON_WIDTH = 16, PERSON_HEIGHT = 32, ROD_WIDTH = 32, HEAD = 11, HEAD_ROWS = 10, BODY = HEAD + HEAD_ROWS;

enum Pose { Walks, Rides, Surfs, Shows, Fishes, Seeks, SeeksRiding };

// One person in one pose. head is a name for gen1::headOf(), while coat and legs are dyes; whoever
// has several poses has a line for each.
struct Sprite {
  std::string_view name;
  int kestmar, dunmere;  // their numbers; −1: not there
  std::string_view head;
  char coat, legs;
  Pose pose = Walks;
};
constexpr Sprite SPRITES[] = {
    {"FIRST_NORMAL", 0, 0, "bobble_hat", 'r', 'b'},
    {"FIRST_BIKE", 1, -1, "bobble_hat", 'r', 'b', Rides},
    {"FIRST_MACH_BIKE", -1, 1, "bobble_hat", 'r', 'b', Rides},
    {"FIRST_SURF", 2, 2, "bobble_hat", 'r', 'b', Surfs},
    {"FIRST_FIELD_MOVE", 3, 3, "bobble_hat", 'r', 'b', Shows},
    {"FIRST_FISH", 4, 60, "bobble_hat", 'r', 'b', Fishes},
    {"FIRST_VS_SEEKER", 5, -1, "bobble_hat", 'r', 'b', Seeks},
    {"FIRST_VS_SEEKER_BIKE", 6, -1, "bobble_hat", 'r', 'b', SeeksRiding},
    {"FIRST_ACRO_BIKE", -1, 61, "bobble_hat", 'y', 'b', Rides},
    {"SECOND_NORMAL", 7, 62, "scout", 'b', 'r'},
    {"SECOND_BIKE", 8, -1, "scout", 'b', 'r', Rides},
    {"SECOND_MACH_BIKE", -1, 63, "scout", 'b', 'r', Rides},
    {"SECOND_SURF", 9, 64, "scout", 'b', 'r', Surfs},
    {"SECOND_FIELD_MOVE", 10, 65, "scout", 'b', 'r', Shows},
    {"SECOND_FISH", 11, 66, "scout", 'b', 'r', Fishes},
    {"SECOND_VS_SEEKER", 12, -1, "scout", 'b', 'r', Seeks},
    {"SECOND_VS_SEEKER_BIKE", 13, -1, "scout", 'b', 'r', SeeksRiding},
    {"SECOND_ACRO_BIKE", -1, 67, "scout", 'y', 'r', Rides},
    {"MOTHER", 16, 4, "bun", 'g', 's'},
    {"NURSE", 17, 5, "bonnet", 'c', 'r'},
    {"YOUNGSTER", 18, 35, "tousled", 'y', 'b'},
    {"CLERK", 19, 6, "visor", 'b', 's'},
    {"MENTOR", 20, 7, "straw_hat", 'c', 'w'},
    {"RIVAL", 21, 8, "flat_cap", 'b', 'w'},
    {"GIRL", 22, 9, "pigtails", 'r', 'r'},
    {"WOMAN", 23, 10, "headscarf", 'v', 'v'},
    {"OLD_MAN", 24, 11, "bald", 'w', 's'},
    {"SCIENTIST", 25, 12, "glasses", 'c', 's'},
    {"FISHER", 26, 13, "bucket_hat", 'g', 'w'},
    {"DRIVER", 27, 14, "scout", 's', 's'},
    {"BERRY_GIRL", 28, 15, "cabbage", 'g', 'g'},
    {"GENTLEMAN", 29, 16, "bowler", 's', 's'},
    {"BAKER", 30, 17, "paper_hat", 'c', 'c'},
    {"MINER", 31, 18, "miner", 'w', 'e'},
    {"CYCLIST", 32, 19, "slick", 'y', 'r'},
    {"LADY", 33, 20, "long_hair", 'r', 'v'},
    {"KEEPER", 34, 21, "flat_cap", 'b', 's'},
    {"SECOND", 35, 22, "flat_cap", 'y', 'b'},  // the rival
};

// A thing has a single dye, so all its pixels use dye 0. rows must begin with a line break, which
// sheetOf() cuts off in one place and counts in another.
struct Thing {
  std::string_view name;
  int kestmar, dunmere;
  char dye;
  int frames;  // in which it falls apart
  std::string_view rows;
};
constexpr std::string_view ROCK_DRAWING = R"(

     ######
   ##..--+##
  #..---+-++#
 #..--+----++#
 #.---++---++#
#.--+----+-+++#
#.-+++----+-++#
#----+---++++##
#--+----++-+++#
#+----+----+++#
 #+--+++--+++#
 #++--+--++++#
  ##++++++++#
    ########)";
constexpr std::string_view SNOWMAN = R"(
     ######
    #++++++#
   ##########
    #......#
   #..#..#..#
   #...--...#
    #..####-#
   ##......-##
  #..........-#
 #.....##....--#
 #............-#
 #.....##....--#
  #..........-#
   ##---....##
     ########)";
constexpr std::string_view GOLEM = R"(
    ########
  ##..----++##
 #..--------++#
 #.-##--##--++#
 #.-#.--#.--++#
 #.---------++#
 ##----##---+##
#..##----+##..-#
#.-#.-----+#.-+#
#.-#.-----+#.-+#
 ###.-----+####
   #.--##-+#
   #.-+##-+#
   ##########)";
constexpr Thing THINGS[] = {
    {"BUS", 98, -1, 'r', 1, BUS},
    {"WEATHERCOCK", -1, 92, 'y', 1, COCK},
    {"SNOWMAN", -1, 93, 'n', 1, SNOWMAN},
    {"GOLEM", -1, 94, 's', 1, GOLEM},
    {"BERRY_SOIL", -1, 91, 'w', 1, R"(









   ##########
  #-+-+--+-+-#
 #+-++-+-++-+-#
 #-+--+-+--+-+#
  #+-+-++-+-+#
   ##########)"},
    {"ITEM_BALL", 92, 59, 'w', 1, R"(




      ####
     #    #
    ########
   #..+..+.-#
  #.++.++.++-#
  #+..+..+..+#
  #.+######.+#
  #+.#..-#+.-#
   #.#.--#++#
    ########
     ++++++)"},
    {"CUT_TREE", 95, 82, 'g', 4, R"(
      ####
    ##.--+##
   #.-.-+-++#
  #.--+-.-+-+#
  #--.-+-+-++#
 #.-+--.-+-+++#
 #--.-+--+-+-+#
 #-+-.-+-+++++#
  #+-+-+-++++#
   ##++++++##
     #+++##
      #-+#
      #-+#
     #--++#
    #######)"},
    {"ROCK_SMASH_ROCK", 96, 86, 'w', 4, ROCK_DRAWING},
    {"PUSHABLE_BOULDER", 97, 87, 's', 1, ROCK_DRAWING},
    {"METEORITE", 106, 88, 'm', 1, ROCK_DRAWING},
    {"TREE_MIMIC", -1, 89, 'g', 1, ROCK_DRAWING},
    {"HIDER", -1, 90, 'y', 1, ROCK_DRAWING},
};

// Entry 0 comes first, then five tones for each dye from light to outline, so three dyes make 16
// entries. A dye itself has four colours; the middle tone is mixed from base and dark, and the
// mask keeps the halved channels apart.
std::vector<uint16_t> fiveTones(std::string_view dyes) {
  std::vector<uint16_t> made = {0};
  for (char name : dyes) {
    auto [light, base, dark, outline] = dye(name);
    uint16_t between = uint16_t((base >> 1 & 0x3DEF) + (dark >> 1 & 0x3DEF));
    for (uint16_t colour : {light, base, between, dark, outline}) made.push_back(colour);
  }
  return made;
}

// One frame of one person. way is 0 for down, 1 for up and 2 for left; step is 0 for standing and
// 1 or 2 for walking. All parts are painted on the same picture and nothing clears it, so each
// frame needs a new figure. The sprite is held by reference and must outlive the figure.
class PersonFigure {
 public:
  PersonFigure(const Sprite& sprite, int way, int step) : sprite_(sprite), way_(way), step_(step), picture_(PERSON_WIDTH, PERSON_HEIGHT) {}

  // The order gives depth: seen from the side the bicycle lies behind the coat, otherwise in front
  // of it, and the head covers the collar. Surfers get no legs. pose matters only to Shows, where
  // the hand climbs from row 21 to row 12 in steps of three.
  Picture draw(int pose) {
    bool rides = sprite_.pose == Rides || sprite_.pose == SeeksRiding;
    if (sprite_.pose != Surfs) legs(rides);
    if (rides && way_ == 2) wheels();
    coat();
    if (rides && way_ != 2) wheels();
    head();
    switch (sprite_.pose) {
      case Shows:
        box(way_ == 2 ? 2 : 11, BODY - pose * 3, 3, 3, 0);
        break;  // with an arm raised
      case Seeks:
      case SeeksRiding:
        box(way_ == 2 ? 2 : 6, BODY + 3, 4, 3, 1);
        break;
      default:
        break;
    }
    return picture_;
  }

 private:
  // Stamps on an empty picture first, since the shades must become tones of a dye before they join
  // the colours already there. Blank pixels leave what is below them.
  void put(int x, int y, std::string_view rows, int dye) {
    Picture drawn(PERSON_WIDTH, PERSON_HEIGHT, NOTHING);
    stamp(drawn, x, y, rows);
    for (int j = 0; j < PERSON_HEIGHT; ++j)
      for (int i = 0; i < PERSON_WIDTH; ++i)
        if (uint8_t shade = drawn.at(i, j); shade != NOTHING) picture_.set(i, j, ink(dye, TONE_OF[shade]));
  }
  // The rim is outline, the first inner column light and the last one dark: a width of 4 gives
  // outline, light, dark, outline. At a width of 3 the only inner column is light.
  void box(int x, int y, int width, int height, int dye) {
    for (int j = 0; j < height; ++j)
      for (int i = 0; i < width; ++i) {
        bool edge = i == 0 || j == 0 || i == width - 1 || j == height - 1;
        picture_.set(x + i, y + j, ink(dye, edge ? 4 : i == 1 ? 0 : i < width - 2 ? 1 : 3));
      }
  }
  // 1 lifts the left foot, 2 the right one; with a step everything above sinks a little.
  void legs(bool still) {
    // A row takes five characters with its line break, so substr(5) drops the top row. LEG cut
    // like this starts a row lower and still ends at row 31; BENT cut like this covers rows 27 to
    // 29, which lifts the foot two rows off the ground.
    constexpr std::string_view LEG = "#-+#\n#-+#\n#-+#\n#++#\n####", BENT = "#-+#\n#-+#\n#++#\n####", SHOE = "####\n#++#\n####";
    const int step = still ? 0 : step_, top = BODY + 6;
    if (way_ == 2) {
      if (step) {
        put(step == 1 ? 9 : 8, top, BENT, 2);
        put(step == 1 ? 3 : 4, top + 1, LEG.substr(5), 2);
      } else {
        put(6, top, LEG, 2);
      }
      put(step == 1 ? 2 : step ? 3 : 5, top + 2, SHOE, 2);
      return;
    }
    if (still) {  // the feet on the pedals, the wheel between them
      put(2, top, BENT.substr(5), 2);
      return put(10, top, BENT.substr(5), 2);
    }
    put(4, top, step == 1 ? BENT.substr(5) : LEG, 2);
    put(8, top, step == 2 ? BENT.substr(5) : LEG, 2);
  }
  void coat() {
    constexpr std::string_view FRONT = R"(
    ########
  ##.------+##
 #.#.------+#-#
 #-#.------+#+#
 #-#-------+#+#
 ####----++####
   #++++++++#)",
                               SIDE_VIEW = R"(
     ######
    #.----+#
   #.-----++#
   #.-----++#
   #.----+++#
   #-----+++#
   #++++++++#)";
    const int top = BODY - 1 + sunk();
    if (way_ != 2) {
      put(0, top, FRONT, 1);
      // The hands; while walking, one swings forward.
      for (int side : {0, 1}) {
        // Step 1 lifts the hand at x = 12 and step 2 the one at x = 2, each time the hand across
        // from the lifted foot.
        const int x = side ? 12 : 2, lift = step_ && (step_ == 1) == (side == 1) ? 1 : 0;
        put(x, top + 5 - lift, side ? "-+" : ".-", 0);
      }
      return;
    }
    put(0, top, SIDE_VIEW, 1);
    const int swing = step_ == 1 ? -2 : step_ == 2 ? 2 : 0;
    put(6 + swing / 2, top + 2, "#--#\n#--#\n#-+#", 1);
    put(6 + swing, top + 5, "#..#\n ##", 0);
  }
  // Coat and head go down by this much during a step; legs and wheels do not use it, so they stay
  // on the ground.
  int sunk() const { return step_ ? 1 : 0; }
  void head() {
    // The three views stand side by side, 17 columns for each: 16 of head and one of gap. The view
    // to the left thus begins at column 34.
    Picture heads(51, HEAD_ROWS, NOTHING);
    stamp(heads, 0, 0, gen1::headOf(sprite_.head));
    constexpr std::string_view HATS[] = {"bobble_hat", "flat_cap",  "straw_hat", "headscarf", "bonnet", "visor",
                                         "bucket_hat", "paper_hat", "bowler",    "miner",     "scout"};
    const bool wears = std::ranges::find(HATS, sprite_.head) != std::end(HATS);
    // Rows above this one take the dye of the coat, the others that of the skin; 0 means no hat.
    // From behind, a hat reaches down two rows further, except the bobble hat, which has six rows
    // from all sides.
    const int hat = !wears ? 0 : way_ == 1 ? 6 : sprite_.head == "bobble_hat" ? 6 : 4;  // follows the movement of the coat, row by row
    for (int y = 0; y < HEAD_ROWS; ++y)
      for (int x = 0; x < PERSON_WIDTH; ++x)
        if (uint8_t shade = heads.at(way_ * 17 + x, y); shade != NOTHING)
          picture_.set(x, HEAD + y + sunk(), ink(y < hat ? 1 : 0, TONE_OF[shade]));
  }
  void wheels() {
    constexpr std::string_view WHEEL = R"(
  ###
 #...#
#..+..#
#.+#+.#
#..+..#
 #...#
  ###)",
                               AHEAD = R"(
###          ###
#-############-#
####  #..#  ####
      #..#
      #..#
      #..#
      #..#
      #..#
       ##)",
                               BEHIND = R"(
###          ###
#-#          #-#
###          ###
    ########
    #------#
     ######
      #..#
      #..#
       ##)";
    if (way_ == 2) {
      put(0, PERSON_HEIGHT - 7, WHEEL, 2);
      put(9, PERSON_HEIGHT - 7, WHEEL, 2);
    } else {
      put(0, PERSON_HEIGHT - 9, way_ ? BEHIND : AHEAD, 2);
    }
  }

  const Sprite& sprite_;
  int way_, step_;
  Picture picture_;
};

// The person with a fishing rod, which grows from pose to pose. It is held beside the person, so that it hides no face.
Picture fishing(const Picture& person, int way, int pose) {
  constexpr int SIDE = (ROD_WIDTH - PERSON_WIDTH) / 2;
  struct Rod {
    int x, y, toX, toY;  // the hand and the tip
  };
  constexpr Rod RODS[] = {{21, 25, 29, 30}, {21, 24, 28, 4}, {13, 25, 1, 12}};
  const Rod& rod = RODS[way];
  Picture picture(ROD_WIDTH, PERSON_HEIGHT);
  picture.paste(person, SIDE, 0);
  // Steps are counted along the longer axis, so the rod has no gaps. Facing left the length is 13,
  // and the four poses show 3, 6, 9 and 13 steps of it.
  const int length = std::max(std::abs(rod.toX - rod.x), std::abs(rod.toY - rod.y)), seen = length * (pose + 1) / 4;
  int x = rod.x, y = rod.y;
  for (int i = 0; i <= seen; ++i) {
    x = rod.x + (rod.toX - rod.x) * i / length;
    y = rod.y + (rod.toY - rod.y) * i / length;
    picture.set(x, y, ink(0, 3));
    picture.set(x, y + 1, ink(0, 4));
  }
  // x and y still hold the tip of the rod, from which the dotted line hangs.
  if (way == 2)
    for (int line = y + 2; line < PERSON_HEIGHT; line += 2) picture.set(x, line, ink(0, 0));
  return picture;
}

// Frames: standing down, up, left; then two steps each. Poses have four frames for each direction.
Picture sheetOf(const Sprite& sprite) {
  // Poses make twelve frames, all else nine. Among the nine, step s of way w is frame 2 + 2w + s,
  // so the second step to the left is the last one, frame 8.
  bool poses = sprite.pose == Shows || sprite.pose == Fishes;
  std::vector<Picture> frames;
  if (poses) {
    for (int way = 0; way < 3; ++way)
      for (int pose = 0; pose < 4; ++pose) {
        const Picture person = PersonFigure(sprite, way, 0).draw(pose);
        frames.push_back(sprite.pose == Fishes ? fishing(person, way, pose) : person);
      }
  } else {
    for (int way = 0; way < 3; ++way) frames.push_back(PersonFigure(sprite, way, 0).draw(0));
    for (int way = 0; way < 3; ++way)
      for (int step : {1, 2}) frames.push_back(PersonFigure(sprite, way, step).draw(0));
  }
  Picture sheet(frames[0].width, PERSON_HEIGHT * int(frames.size()));
  for (size_t i = 0; i < frames.size(); ++i) sheet.paste(frames[i], 0, int(i) * PERSON_HEIGHT);
  return sheet;
}

// 16 or 32 pixels each way, as the drawing needs.
Picture sheetOf(const Thing& thing, int& height) {
  const auto lines = split(thing.rows.substr(1), '\n');
  size_t widest = 0;
  for (const std::string& line : lines) widest = std::max(widest, line.size());
  const int width = widest > PERSON_WIDTH ? 32 : PERSON_WIDTH;
  // As a line break opens the rows, their count is the number of lines. height is handed back
  // because the sheet is height * frames tall, and the caller needs the height of one frame.
  height = std::ranges::count(thing.rows, '\n') > PERSON_WIDTH ? 32 : PERSON_WIDTH;
  const int drop = height == 32 ? height - int(std::ranges::count(thing.rows, '\n')) : 0;  // large ones stand on the ground
  Picture whole(width, height, NOTHING), sheet(width, height * thing.frames);
  stamp(whole, 0, drop, thing.rows);
  for (int frame = 0; frame < thing.frames; ++frame)
    for (int y = 0; y < height; ++y)
      for (int x = 0; x < width; ++x) {
        // Blocks of 3 × 3 pixels vanish: about one in four in frame 1, one in three in frame 2 and
        // half of them in frame 3, each time worked out from the whole drawing. frames must not
        // exceed 5, as frame 5 would divide by zero.
        bool gone = frame && (x / 3 + y / 3 + frame) % (5 - frame) == 0;  // it breaks into ever fewer bits
        uint8_t shade = whole.at(x, y);
        if (shade != NOTHING && !gone) sheet.set(x, frame * height + y, ink(0, TONE_OF[shade]));
      }
  return sheet;
}

}  // namespace

void writePeople(Cartridge& cartridge, Constants& constants, bool dunmere) {
  // number is both the file name and the value of the constant, so within a family it must be
  // unique across the two tables.
  auto add = [&](std::string_view name, int number, const Picture& sheet, int height, std::string_view dyes) {
    const std::string path = ROOT + "ow_sprites/" + std::to_string(number);
    constants.add("event_objects", "OBJ_EVENT_GFX_" + std::string(name), number);
    cartridge.data(path + ".meta",
                   table({{"width", sheet.width}, {"height", height}, {"frameCount", sheet.height / height}, {"paletteSlot", 0}}));
    cartridge.sheet(path + ".rgba", sheet, fiveTones(dyes));
  };
  for (const Sprite& sprite : SPRITES)
    if (int number = dunmere ? sprite.dunmere : sprite.kestmar; number >= 0) {
      const bool plays = sprite.name.starts_with("FIRST_") ||
                         sprite.name.starts_with("SECOND_");  // the player's own sprites have the colours of the trainer card
      // The same head gives the same skin in both families: for "bun", 110 + 3 leaves 2 when
      // divided by 3, hence 'j'. SECOND lacks the underscore, so it is coloured this way too.
      const char skin = plays ? 'h' : "hij"[(size_t(sprite.head[2]) + sprite.head.size()) % 3];
      add(sprite.name, number, sheetOf(sprite), PERSON_HEIGHT, std::string{skin, sprite.coat, sprite.legs});
    }
  for (const Thing& thing : THINGS) {
    int number = dunmere ? thing.dunmere : thing.kestmar, height = 0;
    if (number < 0) continue;
    // This needs a statement of its own: sheetOf() sets height, and the arguments of a single call
    // are evaluated in no fixed order.
    const Picture sheet = sheetOf(thing, height);
    add(thing.name, number, sheet, height, {&thing.dye, 1});
  }
}

}  // namespace practice::gen3
