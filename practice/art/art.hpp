// The drawings of the practice editions, in the handheld's four shades. What is drawn here goes onto the made-up cartridge as tiles and
// comes back through the importer. Every creature, person and place is our own invention.
//
// `WANTED` lists the pictures and their sizes. A picture that is not drawn yet is a plain shape until then. A KIV BALL is a round basket of
// wicker with a loop on top and a little flap for a door: never two halves with a button. Light falls from the top left. Paper that touches
// the picture's edge is see-through, paper inside a figure stays white.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

namespace practice {

// The materials of a figure, for generations that have a colour for each.
enum class Dye : uint8_t { Coat, Pale, Dark, Skin, Thing };

struct Picture {
  int width = 0, height = 0;
  std::vector<uint8_t> shades;  // 0 paper … 3 ink, rows from the top
  std::vector<uint8_t> dyes;    // of each pixel: `Dye`; only the third generation uses them. Empty: all `Coat`

  Picture() = default;
  Picture(int w, int h, uint8_t shade = 0) : width(w), height(h), shades(size_t(w) * size_t(h), shade) {}

  uint8_t at(int x, int y) const { return inside(x, y) ? shades[size_t(y) * size_t(width) + size_t(x)] : 0; }
  void set(int x, int y, uint8_t shade) {
    if (inside(x, y)) shades[size_t(y) * size_t(width) + size_t(x)] = shade;
  }
  uint8_t dyeAt(int x, int y) const { return inside(x, y) && !dyes.empty() ? dyes[size_t(y) * size_t(width) + size_t(x)] : 0; }
  void setDye(int x, int y, uint8_t dye) {
    if (!inside(x, y) || (dye == 0 && dyes.empty())) return;
    dyes.resize(shades.size());
    dyes[size_t(y) * size_t(width) + size_t(x)] = dye;
  }
  bool inside(int x, int y) const { return x >= 0 && y >= 0 && x < width && y < height; }
  void paste(const Picture& from, int x, int y, bool paperIsClear = false);
  Picture part(int x, int y, int w, int h) const;
  Picture mirrored() const;
};

// A drawing in letters, a row for each line: '.' or a blank is paper, '-' light, '+' dark, '#' ink. An empty line in front and
// blanks that are missing at the end of a line do no harm.
//   drawn(R"(
//   ..##..
//   .#--#.
//   #-++-#
//   .####.)")
Picture drawn(std::string_view rows);

struct Artwork {
  std::string_view name;  // of `WANTED`
  Picture picture;
};

// One function for each group; spread the drawings over as many files of this folder as you like.
std::vector<Artwork> creatureArt();                           // battle/front/…, battle/back/…, icons/…
std::vector<Artwork> storyCreatureArt();                      // the same for the creatures of the later story
std::vector<Artwork> gen2CreatureArt();                       // the same for those new in the second generation
std::vector<Artwork> peopleArt();                             // battle/trainers/…, the people among battle/back/…
std::vector<Artwork> sceneArt(std::string_view edition);      // title/…, intro/…, battle/hud, battle/balls, battle/anim…
std::vector<Artwork> gen2SceneArt(std::string_view edition);  // the same views for the second generation, and its own
Picture letters();                                            // 128 × 128: the letter of code c at ((c mod 16) · 8, ⌊c / 16⌋ · 8)

struct SpeciesArt {
  std::string_view id, name, icon, what;
};
inline constexpr SpeciesArt SPECIES[] = {
    {"STARTER_FIRE", "EMBRUIN", "bear",
     "small round bear cub, sits; a little stove door with a grate in its belly, embers glowing behind it"},
    {"DEZ_002", "HEARTHUR", "bear",
     "the cub grown up: broad and kind, a whole hearth in its belly, a short chimney pot worn like a crown, a curl of smoke"},
    {"STARTER_WATER", "DRIZZREW", "shrew", "small shrew with a long nose, in rain boots too big for it, a drop hanging from the nose"},
    {"DEZ_004", "GALOSHREW", "shrew", "the shrew grown up: long boots, stamping a puddle, tail spread like an umbrella over its head"},
    {"STARTER_GRASS", "THISTOLIN", "pangolin",
     "small pangolin whose scales are the leaves of a globe artichoke, half rolled up, curious eyes"},
    {"DEZ_006", "PANGLOBE", "pangolin", "the pangolin grown up: upright, scales spread, a thistle in full bloom at the end of its tail"},
    {"DEZ_007", "LETTERN", "bird", "small sea bird; its folded wings are the flap of an envelope, a wax seal on its breast"},
    {"DEZ_008", "ALBAPOST", "bird", "large long-winged bird with a postman's bag, tail feathers with toothed edges like stamps"},
    {"DEZ_009", "NAPSOCK", "mouse", "sleepy dormouse inside a stolen striped sock; only its face, ears and paws look out"},
    {"DEZ_010", "BOOTNAP", "mouse", "stout dormouse that lives in an old walking boot, leaning out of it on its elbows, laces undone"},
    {"DEZ_011", "BOBBINCH", "bug", "inchworm wound around a bobbin of thread, the loose end in its mouth"},
    {"DEZ_012", "QUILTOTH", "bug", "plump moth whose wings are a patchwork quilt, every patch another pattern"},
    {"DEZ_013", "COBBLOAD", "toad", "toad that looks like three cobblestones with a mouth, moss in the cracks"},
    {"DEZ_014", "CATHETOAD", "toad", "mountain of a toad with a tiny stone chapel on its back, one window lit"},
    {"DEZ_015", "LAMPERON", "bird", "heron that stands on one leg like a street lamp: lantern for a head crest, light falling down"},
    {"DEZ_016", "PEGGEIST", "ghost", "ghost like a pillowcase on a washing line, held by two pegs, a shy face"},
    {"DEZ_017", "TEACUPPY", "fish", "small round fish that carries a teacup on its tail like a hermit its shell, peeping over the rim"},
    {"DEZ_018", "SAUCERAY", "fish", "wide flat ray like a painted saucer, a spoon for a tail"},
    {"FOLLOWER", "GOSLINK", "gosling", "gosling that trails a lamp cord, the plug held up like a tail; a spark for a tuft of down"},
};
// The follower comes last: only the third edition has it.
constexpr std::span<const SpeciesArt> speciesOf(std::string_view edition) {
  return std::span(SPECIES).first(std::size(SPECIES) - (edition == "vessik" ? 0 : 1));
}

struct TrainerArt {
  std::string_view picture, who;
};
inline constexpr TrainerArt TRAINERS[] = {
    {"rival1", "the player's neighbour, same age: flat cap, long scarf blowing, grin, arms crossed"},
    {"mentor", "old naturalist: wide straw hat, white moustache, butterfly net over the shoulder, pockets full of notes"},
    {"boss", "leader of the gym, 50: heavy coat over the shoulders, polished shoes, mole-catcher's spade for a walking stick"},
    {"kite_boy", "boy of eight with a patched kite, one sock down"},
    {"gardener", "girl of twelve with a watering can and a hat made of a cabbage leaf"},
    {"digger", "gym trainer: helmet with a lamp, shovel, rolled-up sleeves"},
    {"scout", "gym trainer: young woman, map case, field glasses, neckerchief"},
};
inline constexpr std::string_view BACKS[] = {"player", "oldman", "mentor"};  // the same style from behind, upper half
inline constexpr std::string_view ICONS[] = {"bear",  "shrew", "pangolin", "bird", "mouse", "bug",   "toad",
                                             "ghost", "fish",  "gosling",  "ball", "shell", "walker"};

struct Wanted {
  std::string_view name;  // file below assets/generated/, without ".png"
  int width, height;
  std::string_view what;
};
// Beside them, for each of the lists above: `battle/front/<species id in lower case>` 56 × 56 (40 and 48 for small creatures: width
// and height are multiples of 8), `battle/back/<species id in lower case>` 32 × 32 of which the top-left 28 × 28 are shown, doubled,
// `battle/trainers/<picture>` 56 × 56, `battle/back/<back>` like those of creatures, and `icons/<icon>` 16 × 32, two frames.
inline constexpr Wanted WANTED[] = {
    {"title/title", 160, 144, "title screen: name of the edition, the land, its creatures; row 120 to 127 free for \"PRESS START\""},
    {"intro/scene1", 160, 144, "opening, three scenes of 3.5 s: dawn over the home town"},
    {"intro/scene2", 160, 144, "two creatures meet on the road"},
    {"intro/scene3", 160, 144, "the player looks out over the land"},
    {"battle/hud", 128, 16,
     "HUD tiles 0x60 to 0x7F; used are 0x6E level mark, 0x6F and 0x73 to 0x78: corner, tick, underline of the status boxes"},
    {"battle/balls", 32, 8, "a party's balls: healthy, with an ailment, fainted, empty place"},
    {"battle/front/ghost", 56, 56, "a shape that nobody can make out yet"},
    {"battle/front/fossilresin_dez", 56, 56, "the museum's first slab: something with wings"},
    {"battle/front/fossildome_dez", 56, 56, "the second: something with a shell, and its last steps"},
    // Figures of 2 × 2 tiles begin at the tile named; the rest are single tiles. Paper is see-through everywhere.
    {"battle/anim0", 128, 40,
     "0 ball of wicker, 2 ball leaning left, 4 leaning right, 6 opening, 8 small puff, 10 large puff, 12 burst of stars, 14 hit; 32, 34 "
     "flame (two "
     "frames), 36 bubble, 38 splash, 40, 42 lightning (upper, lower part), 44 rock, 46 ice; 64 drop, 65 spark, 66 note, 67 Z, 68 heart, 69 "
     "dust, 70 pebble, 71 ring, 72 swirl, 73 small ball, 74 star, 75 '?', 76 '!', 77 bubble, 78 seed"},
    {"battle/anim1", 128, 40,
     "0 gust, 2 web of thread, 4 shield of light, 6 leaf (one tile), 7 second leaf; 8 fist, 10 boot, 12 claw marks, 14 teeth; 32 beam, "
     "34 cloud of powder, 36 ghostly face, 38 eye, 40 letter, 42 wave, 44 blade of leaf, 46 feather; 64 petal, 65 feather, 66 thread, 67 "
     "button, 68 ash"},
};

struct FontCode {
  std::string_view text;
  int code;
};
// Printable ASCII keeps its own codes, 0x20 to 0x7E; 0x7F stays blank. The rest:
inline constexpr FontCode LETTERS[] = {
    {"¥", 0x80}, {"×", 0x81}, {"…", 0x82}, {"’", 0x83}, {"‘", 0x84}, {"“", 0x85}, {"”", 0x86}, {"·", 0x87}, {"♂", 0x88}, {"♀", 0x89},
    {"♪", 0x8A}, {"♥", 0x8B}, {"★", 0x8C}, {"°", 0x8D}, {"–", 0x8E}, {"¡", 0x8F}, {"¿", 0x90}, {"À", 0x91}, {"Á", 0x92}, {"Â", 0x93},
    {"Ã", 0x94}, {"Ä", 0x95}, {"Ç", 0x96}, {"È", 0x97}, {"É", 0x98}, {"Ê", 0x99}, {"Ì", 0x9A}, {"Í", 0x9B}, {"Ñ", 0x9C}, {"Ò", 0x9D},
    {"Ó", 0x9E}, {"Ô", 0x9F}, {"Õ", 0xA0}, {"Ö", 0xA1}, {"Ù", 0xA2}, {"Ú", 0xA3}, {"Ü", 0xA4}, {"à", 0xA5}, {"á", 0xA6}, {"â", 0xA7},
    {"ã", 0xA8}, {"ä", 0xA9}, {"ç", 0xAA}, {"è", 0xAB}, {"é", 0xAC}, {"ê", 0xAD}, {"ë", 0xAE}, {"ì", 0xAF}, {"í", 0xB0}, {"î", 0xB1},
    {"ï", 0xB2}, {"ñ", 0xB3}, {"ò", 0xB4}, {"ó", 0xB5}, {"ô", 0xB6}, {"õ", 0xB7}, {"ö", 0xB8}, {"ù", 0xB9}, {"ú", 0xBA}, {"û", 0xBB},
    {"ü", 0xBC}, {"ß", 0xBD}, {"œ", 0xBE}, {"ª", 0xBF}, {"º", 0xC0}, {"▲", 0xC1}, {"▼", 0xEE}, {"▷", 0xEC}, {"▶", 0xED},
};
// Without a letter of their own: the frame of text boxes at 0x10 to 0x15 (top left corner, horizontal, top right, vertical, bottom left,
// bottom right; one kind of line serves both sides), and the party label in two cells at 0xE1 and 0xE2.
struct FrameCodes {
  int tl = 0x10, h = 0x11, tr = 0x12, v = 0x13, bl = 0x14, br = 0x15;
};
inline constexpr FrameCodes FRAME;

}  // namespace practice
