/*
 * Builds battle animations from short scripts and puts them onto the cartridge. Each script is a
 * list of steps: an effect of the screen goes in as it is, while a way and a figure are looked up
 * by name, and the way's function turns the figure into frames. Animations collects these under
 * the step's name, so that moves with the same step share one subanimation, and it numbers the
 * places they use. Its write() hands everything over at once, so it has to come after the last
 * step has been added.
 */
#include <array>

#include "practice/gen1/tables.hpp"

namespace practice::gen1 {
namespace {

// Figures of the sheets `battle/anim0` and `battle/anim1`: 16 × 16, or a single tile.
struct Figure {
  std::string_view name;
  // `tile` is the upper left one on a sheet 16 tiles wide; a large figure also takes the one
  // beside it and the two below. "flame 2" at 34 covers 34, 35, 50 and 51.
  int sheet, tile;
  bool large = true;
};
// The order gives each figure its block number, from 1: add() gets it by subtracting pointers, and
// write() walks the list in the same order.
constexpr Figure FIGURES[] = {
    {"ball", 0, 0},          {"ball left", 0, 2},        {"ball right", 0, 4},     {"ball open", 0, 6},    {"puff", 0, 8},
    {"cloud", 0, 10},        {"burst", 0, 12},           {"hit", 0, 14},           {"flame", 0, 32},       {"flame 2", 0, 34},
    {"bubble", 0, 36},       {"splash", 0, 38},          {"bolt", 0, 40},          {"bolt end", 0, 42},    {"rock", 0, 44},
    {"ice", 0, 46},          {"drop", 0, 64, false},     {"spark", 0, 65, false},  {"note", 0, 66, false}, {"z", 0, 67, false},
    {"heart", 0, 68, false}, {"dust", 0, 69, false},     {"pebble", 0, 70, false}, {"ring", 0, 71, false}, {"swirl", 0, 72, false},
    {"star", 0, 74, false},  {"question", 0, 75, false}, {"shout", 0, 76, false},  {"seed", 0, 78, false}, {"gust", 1, 0},
    {"web", 1, 2},           {"shield", 1, 4},           {"leaf", 1, 6, false},    {"fist", 1, 8},         {"boot", 1, 10},
    {"claws", 1, 12},        {"teeth", 1, 14},           {"beam", 1, 32},          {"powder", 1, 34},      {"face", 1, 36},
    {"eye", 1, 38},          {"letter", 1, 40},          {"wave", 1, 42},          {"blade", 1, 44},       {"feather", 1, 46},
    {"petal", 1, 64, false}, {"thread", 1, 66, false},   {"coin", 1, 67, false},   {"ash", 1, 68, false},
};

// Where the player's creature stands, and the other one.
struct Point {
  // The middle of a figure goes here, not its corner; place() and the tile offsets in write() see
  // to that.
  int x, y;
};
constexpr Point OWN{40, 72}, OTHER{124, 32};

struct Spot {
  const Figure* figure;
  Point at;
};
using Frame = std::vector<Spot>;

// Answers a pointer into FIGURES itself, since add() subtracts the array's start from it. An
// unknown name throws, so a slip in PLAYS stops the writing.
const Figure* figure(std::string_view name) {
  auto found = std::find_if(std::begin(FIGURES), std::end(FIGURES), [&](const Figure& f) { return f.name == name; });
  return found == std::end(FIGURES) ? throw std::runtime_error("no figure called " + std::string(name)) : found;
}

// `part` runs from 0 at OWN to 1 at OTHER. 4 * part * (1 - part) is 1 half way and 0 at both ends,
// so `arc` is the height above the straight line there: between(0.5, 20) is (82, 32) instead of
// (82, 52).
Point between(double part, int arc = 0) {
  return {int(OWN.x + (OTHER.x - OWN.x) * part), int(OWN.y + (OTHER.y - OWN.y) * part - arc * 4 * part * (1 - part))};
}
// One of `steps` places on a ring flattened to 0.6 of its height. Steps beyond the last go round
// again, which circling() relies on. Step 3 of 12 with radius 22 lies 13 pixels below the middle.
Point around(Point middle, int step, int steps, int radius) {
  double angle = 6.2832 * step / steps;
  return {middle.x + int(std::lround(std::cos(angle) * radius)), middle.y + int(std::lround(std::sin(angle) * radius * 0.6))};
}

// How figures move. Each answers the frames from first to last.
std::vector<Frame> onTarget(const Figure* f) {
  std::vector<Frame> frames;
  for (Point at : {Point{-10, -8}, {8, 4}, {-4, 10}}) frames.push_back({{f, {OTHER.x + at.x, OTHER.y + at.y}}});
  return frames;
}
std::vector<Frame> thrown(const Figure* f) {
  std::vector<Frame> frames;
  for (int i = 0; i <= 8; ++i) frames.push_back({{f, between(i / 8., 20)}});
  return frames;
}
std::vector<Frame> sprayed(const Figure* f) {
  std::vector<Frame> frames;
  // Four figures follow each other two steps apart, each in sight from step 1 to 8. At i = 5 they
  // are at steps 5, 3 and 1, and the fourth has not started. The remainder of 3 scatters them by
  // -4, 0 or 4 pixels.
  for (int i = 2; i <= 12; ++i) {
    Frame frame;
    for (int k = 0; k < 4; ++k)
      if (int at = i - 2 * k; at >= 1 && at <= 8) frame.push_back({f, {between(at / 8.).x, between(at / 8.).y + (at + k) % 3 * 4 - 4}});
    frames.push_back(frame);
  }
  return frames;
}
std::vector<Frame> falling(const Figure* f) {
  std::vector<Frame> frames;
  for (int i = 0; i < 10; ++i) {
    Frame frame;
    // Four columns, 14 pixels apart, sway by 2 from frame to frame. The remainder of 40 sends a
    // figure from the bottom back to the top, so heights stay within 6 to 45.
    for (int k = 0; k < 4; ++k) frame.push_back({f, {OTHER.x - 22 + k * 14 + (i + k) % 2 * 2, 6 + (i * 5 + k * 17) % 40}});
    frames.push_back(frame);
  }
  return frames;
}
std::vector<Frame> rising(const Figure* f, Point from) {
  std::vector<Frame> frames;
  for (int i = 0; i < 9; ++i) {
    Frame frame;
    // Nine frames of 5 pixels make up the 45 of the remainder, so each column goes through its
    // whole climb once, a third apart from the next. At OTHER the heights begin with 48, 33 and
    // 18.
    for (int k = 0; k < 3; ++k) frame.push_back({f, {from.x - 14 + k * 14, from.y + 16 - (i * 5 + k * 15) % 45}});
    frames.push_back(frame);
  }
  return frames;
}
std::vector<Frame> circling(const Figure* f, Point middle) {
  std::vector<Frame> frames;
  for (int i = 0; i < 12; ++i) {
    Frame frame;
    // 4 of 12 steps lie between the figures, a third of a turn, and the twelve frames make one
    // full round.
    for (int k = 0; k < 3; ++k) frame.push_back({f, around(middle, i + k * 4, 12, 22)});
    frames.push_back(frame);
  }
  return frames;
}
std::vector<Frame> spreading(const Figure* f) {
  std::vector<Frame> frames;
  for (int i = 0; i < 5; ++i) {
    Frame frame;
    for (int k = 0; k < 6; ++k) frame.push_back({f, around(OTHER, k, 6, 4 + i * 6)});
    frames.push_back(frame);
  }
  return frames;
}
// Adds "bolt end" below the figure it is given. A subanimation has a single sheet, that of the
// figure in the script, so this figure must lie on sheet 0 as "bolt end" does.
std::vector<Frame> struck(const Figure* f) {
  std::vector<Frame> frames;
  for (int side : {-12, 10, 0})
    frames.push_back({{f, {OTHER.x + side, OTHER.y - 20}}, {figure("bolt end"), {OTHER.x + side, OTHER.y - 4}}});
  return frames;
}
// The empty frames make the figure blink; add() gives them a block without tiles, so that they
// take their time too.
std::vector<Frame> still(const Figure* f) { return {{{f, OTHER}}, {}, {{f, OTHER}}, {}, {{f, OTHER}}}; }

// A Path holds a function that takes nothing but the figure, so these three fix the place.
std::vector<Frame> risingHere(const Figure* f) { return rising(f, OTHER); }
std::vector<Frame> risingThere(const Figure* f) { return rising(f, OWN); }
std::vector<Frame> dizzy(const Figure* f) { return circling(f, {OTHER.x, OTHER.y - 10}); }

// The game mirrors what is drawn on the other one: HFLIP while that one attacks, ENEMY while the player does. REVERSE goes back.
struct Path {
  // `type` has to be one of the names that write() puts into the list "way".
  std::string_view name, type;
  std::vector<Frame> (*frames)(const Figure*);
};
constexpr Path PATHS[] = {
    {"on", "HFLIP", onTarget},      {"fall", "HFLIP", falling},  {"take", "HFLIP", risingHere}, {"daze", "HFLIP", dizzy},
    {"spread", "HFLIP", spreading}, {"strike", "HFLIP", struck}, {"throw", "REVERSE", thrown},  {"spray", "REVERSE", sprayed},
    {"rise", "ENEMY", risingHere},  {"circle", "ENEMY", dizzy},  {"hold", "ENEMY", still},      {"doze", "NORMAL", risingThere},
};

const Path& pathOf(std::string_view name) {
  auto found = std::find_if(std::begin(PATHS), std::end(PATHS), [&](const Path& way) { return way.name == name; });
  return found == std::end(PATHS) ? throw std::runtime_error("no way called " + std::string(name)) : *found;
}

// Steps one after the other: a way and a figure, or an effect of the screen.
constexpr std::pair<std::string_view, std::string_view> PLAYS[] = {
    {"POUND", "on hit"},
    {"TACKLE", "on hit"},
    {"STRUGGLE", "spread dust, on hit"},
    {"GROWL", "spray note"},
    {"TAIL_WHIP", "rise heart"},
    {"SAND_ATTACK", "spray dust"},
    {"QUICK_ATTACK", "rise dust, on hit"},
    {"HARDEN", "hold shield"},
    {"WITHDRAW", "hold shield"},
    {"SWORDS_DANCE", "circle blade"},
    {"AGILITY", "rise dust"},
    {"AMNESIA", "rise puff"},
    {"DOUBLE_TEAM", "SE_BLINK_DEZ"},
    {"RAGE", "rise shout, on hit"},
    {"BIDE", "rise spark"},
    {"BODY_SLAM", "SE_SHAKE_SCREEN, on burst"},
    {"TAKE_DOWN", "on burst, on hit"},
    {"THRASH", "on fist, on boot, on hit"},
    {"FURY_SWIPES", "on claws"},
    {"DOUBLE_KICK", "on boot"},
    {"JUMP_KICK", "throw boot, on hit"},
    {"COUNTER", "on fist, on hit"},
    {"WRAP", "daze thread, on web"},
    {"DISABLE", "on eye, daze swirl"},
    {"SUPER_FANG", "on teeth"},
    {"SONICBOOM", "spray ring"},
    {"SWIFT", "spray letter"},
    {"SELFDESTRUCT", "spread flame, SE_FLASH_SCREEN_LONG, spread cloud"},
    {"HYPER_BEAM", "SE_DARK_SCREEN_PALETTE, spray beam, on burst, SE_RESET_SCREEN_PALETTE"},
    {"PAY_DAY", "throw coin, fall coin"},
    {"SPLASH", "SE_BOUNCE_UP_AND_DOWN"},
    {"SING", "spray note"},
    {"REST", "doze z"},
    {"RECOVER", "rise star"},
    {"FOCUS_ENERGY", "circle spark"},
    {"MIST", "rise cloud"},
    {"HAZE", "SE_WAVY_SCREEN"},
    {"LIGHT_SCREEN", "SE_LIGHT_SCREEN_PALETTE, hold shield, SE_RESET_SCREEN_PALETTE"},
    {"REFLECT", "hold shield, rise star"},
    {"SUBSTITUTE", "hold cloud, SE_SUBSTITUTE_DEZ"},
    {"MIMIC", "spray question"},
    {"MIRROR_MOVE", "hold shield"},
    {"METRONOME", "circle heart, circle star"},
    {"TRANSFORM", "hold cloud, SE_TRANSFORM_DEZ"},
    {"CONVERSION", "circle ring"},
    {"ROAR", "spray shout"},
    {"TELEPORT", "SE_BLINK_DEZ, SE_SLIDE_DEZ_OFF"},
    {"EMBER", "throw flame, on flame 2"},
    {"FLAMETHROWER", "spray flame, on flame 2"},
    {"WATER_GUN", "spray drop, on splash"},
    {"BUBBLEBEAM", "spray bubble"},
    {"HYDRO_PUMP", "spray splash, SE_WATER_DROPLETS_EVERYWHERE"},
    {"VINE_WHIP", "throw seed, on hit"},
    {"RAZOR_LEAF", "SE_LEAVES_FALLING, spray blade"},
    {"MEGA_DRAIN", "take star, rise star"},
    {"LEECH_SEED", "throw seed, take seed"},
    {"SLEEP_POWDER", "fall dust"},
    {"STUN_SPORE", "fall powder"},
    {"TOXIC", "fall drop, take bubble"},
    {"GUST", "throw gust, on gust"},
    {"PECK", "on hit"},
    {"WING_ATTACK", "throw letter, on feather"},
    {"SKY_ATTACK", "SE_DARK_SCREEN_FLASH, spray feather, on burst"},
    {"STRING_SHOT", "spray thread"},
    {"TWINEEDLE", "spray thread, on hit"},
    {"LEECH_LIFE", "on teeth, rise star"},
    {"ROCK_THROW", "throw rock, on hit"},
    {"DIG", "SE_SLIDE_DEZ_UP, fall pebble, on burst"},  // the turn before has hidden the user
    {"EARTHQUAKE", "SE_SHAKE_SCREEN, fall rock"},
    {"FISSURE", "SE_SHAKE_SCREEN, SE_FLASH_SCREEN_LONG"},
    {"THUNDERSHOCK", "strike bolt"},
    {"THUNDERBOLT", "SE_DARK_SCREEN_FLASH, strike bolt, spread spark"},
    {"THUNDER_WAVE", "daze spark"},
    {"LICK", "on cloud"},
    {"CONFUSE_RAY", "throw star, daze star"},
    {"NIGHT_SHADE", "SE_DARK_SCREEN_PALETTE, on face, SE_RESET_SCREEN_PALETTE"},
    {"CONFUSION", "spray swirl"},
    {"PSYCHIC_M", "SE_WAVY_SCREEN, spread swirl"},
    {"HYPNOSIS", "spray ring, daze ring"},
    {"DREAM_EATER", "take heart, rise star"},
    {"ICE_BEAM", "spray ice"},
    {"CUT", "on claws"},
    {"FLY", "SE_SHOW_DEZ_PIC, on feather, on hit"},
    {"SURF", "spray wave, SE_WATER_DROPLETS_EVERYWHERE"},
    {"STRENGTH", "SE_SHAKE_SCREEN, on fist"},
    {"FLASH", "SE_FLASH_SCREEN_LONG"},
    {"MEGA_PUNCH", "on fist, on burst"},
    {"ABSORB", "take star"},
    {"BARRIER", "hold shield, rise pebble"},
    {"PSYWAVE", "spray swirl"},
    {"FIRE_BLAST", "spread flame"},
    {"BLIZZARD", "fall ice, spread ice"},
    {"LIMBER_UP", "rise fist"},
    {"OIL_WHEELS", "rise drop"},
    {"READ_UP", "circle letter"},
    {"WIPE_GLASSES", "rise eye"},
    {"SPYGLASS", "circle eye"},
    {"UNDER_A_RUG", "hold cloud, SE_BLINK_DEZ"},
    {"SWEET_TALK", "spray heart"},
    {"UNBUTTON", "on ring, fall ring"},
    {"TIE_LACES", "throw thread, on boot"},
    {"SMALL_TALK", "spray note"},
    {"LONG_LECTURE", "spray letter, daze swirl"},
    {"BLOW_SOOT", "spray cloud"},
    {"PIN_A_BELL", "throw ring, daze note"},
    {"PAINT_POT", "throw drop, on splash"},
    {"COLD_SHOWER", "fall drop"},
    {"SOUR_SPRAY", "spray bubble"},
    {"NETTLES", "throw seed, on hit"},
    {"BAD_PICKLE", "throw seed, take bubble"},
    {"DOOR_SLAM", "on burst"},
    {"LOUD_PAN", "on ring, on hit"},
    // Animations that belong to no move.
    {"SLP_ANIM", "rise z"},
    {"SLP_PLAYER_ANIM", "doze z"},
    {"CONF_ANIM", "circle star"},
    {"CONF_PLAYER_ANIM", "circle star"},
    {"BURN_PSN_ANIM", "rise bubble"},
    {"XSTATITEM_ANIM", "rise star"},
    {"XSTATITEM_DUPLICATE_ANIM", "rise star"},
    {"SHRINKING_SQUARE_ANIM", "rise shout"},
    {"ANIM_B1", "rise shout"},
    {"SLIDE_DOWN_ANIM", "SE_SLIDE_DEZ_DOWN"},
    {"ENEMY_HUD_SHAKE_ANIM", "SE_SHAKE_ENEMY_HUD"},
    {"SHAKE_SCREEN_ANIM", "SE_SHAKE_SCREEN"},
    {"BAIT_ANIM", "throw seed"},
    {"ROCK_ANIM", "throw pebble, on hit"},
    {"HIDEPIC_ANIM", "SE_HIDE_ENEMY_DEZ_PIC"},
    {"SHOWPIC_ANIM", "SE_SHOW_ENEMY_DEZ_PIC"},
};

constexpr int ALONE = 0, TOGETHER = 2, STAYS = 4;  // how a block of tiles follows the one before it

class Animations {
 public:
  // Plays frames one after the other. A frame that stays is there until the next one takes its place.
  std::string add(std::string_view step, const std::vector<Frame>& frames, std::string_view type, bool stays = false) {
    // The step in capitals, with _ for blanks, is the name: "on flame 2" gives ON_FLAME_2. If it
    // is there already, the new frames are dropped, so the same step must always come with the
    // same frames, type and `stays`.
    std::string name;
    for (char letter : step) name += letter == ' ' ? '_' : char(std::toupper(letter));
    if (std::find(names_.begin(), names_.end(), name) != names_.end()) return name;
    // names_, types_ and blocks_ grow together, since write() matches them by position under the
    // key "subanim".
    names_.push_back(name);
    types_.push_back({type});
    auto& blocks = blocks_.emplace_back();
    for (const Frame& frame : frames) {
      // A frame without figures still needs a record, or the pause would be lost. Its place
      // doesn't matter, as nothing is drawn there.
      if (frame.empty()) blocks.push_back({NOTHING, place(OTHER), ALONE});
      // TOGETHER stands on all figures of a frame but the last, which closes it: three figures get
      // the modes 2, 2 and 0, or 2, 2 and 4 if the frame stays.
      for (size_t i = 0; i < frame.size(); ++i)
        blocks.push_back({int(frame[i].figure - FIGURES) + 1, place(frame[i].at), i + 1 < frame.size() ? TOGETHER : stays ? STAYS : ALONE});
    }
    return name;
  }

  void write(Cartridge& cartridge) const {
    std::vector<Value> names, figures, coords;
    std::vector<Cartridge::Record> places;
    for (const std::string& name : names_) names.push_back(name);
    for (int y : places_) {
      coords.push_back(int(coords.size()) + 1);
      places.push_back({y >> 8, y & 255});
    }
    std::vector<std::vector<Cartridge::Record>> tiles;
    for (const Figure& figure : FIGURES) {
      figures.push_back(int(figures.size()) + 1);
      auto& block = tiles.emplace_back();
      if (!figure.large) block.push_back({SHIFT + 4, 4, figure.tile});
      // Four tiles in reading order, at (8, 0), (16, 0), (8, 8) and (16, 8), with the numbers +0,
      // +1, +16 and +17. The single tile above gets 4 more on both axes instead, so that its
      // middle is where that of a large figure would be.
      for (int i = 0; figure.large && i < 4; ++i) block.push_back({SHIFT + i % 2 * 8, i / 2 * 8, figure.tile + i % 2 + i / 2 * 16});
    }
    // The block for NOTHING has no tiles, but needs its entry in both lists, which must stay
    // equally long.
    figures.push_back(NOTHING);
    tiles.emplace_back();
    // The records below name these lists for their keys and fields. Figures count from 1 because a
    // block's number is the first field of its record, which must not be 0.
    cartridge.list("subanim", names);
    cartridge.list("way", {"NORMAL", "HFLIP", "REVERSE", "ENEMY"});
    cartridge.list("figure", figures);
    cartridge.list("coord", coords);
    cartridge.records("battle_anims", "subanim", "subanims.*", {{"type", "u8", "way"}}, types_);
    cartridge.recordLists("battle_anims", "subanim", "subanims.*.blocks", {{"block", "u8"}, {"coord", "u16"}, {"mode", "u8"}}, blocks_);
    cartridge.records("battle_anims", "coord", "baseCoords.*", {{"x", "u8"}, {"y", "u8"}}, places);
    cartridge.recordLists("battle_anims", "figure", "frameBlocks.*", {{"x", "u8"}, {"y", "u8"}, {"tile", "u8"}}, tiles);
  }

 private:
  static constexpr int NOTHING = int(std::size(FIGURES)) + 1, SHIFT = 8;  // so that no tile begins with a 0

  // Objects lie 8 to the right and 16 below the picture's own places.
  int place(Point at) {
    // Each place is stored once, x in the high byte and y in the low one, and known by its number
    // from 1. OTHER at (124, 32) becomes 116 and 40, packed as 0x7428. With the tile's own 8 added
    // and the objects' 8 and 16 taken off, a large figure starts at (116, 24), so its middle is at
    // OTHER again.
    int id = ((at.x - SHIFT) & 255) << 8 | ((at.y + 8) & 255);
    auto found = std::find(places_.begin(), places_.end(), id);
    if (found == places_.end()) found = places_.insert(found, id);
    return int(found - places_.begin()) + 1;
  }

  std::vector<std::string> names_;
  std::vector<Cartridge::Record> types_;
  std::vector<std::vector<Cartridge::Record>> blocks_;
  std::vector<int> places_;
};

Ref<Table> subanimation(std::string_view name, int sheet, int delay) {
  return table({{"subanim", name}, {"tileset", sheet}, {"delay", delay}});
}

void addBalls(Animations& all, Table& moves) {
  const Figure *ball = figure("ball"), *left = figure("ball left"), *right = figure("ball right");
  // Eleven places: the sound of the throw goes by their number.
  std::vector<Frame> toss, back;
  // The ball turns by the remainder of 4: plain, left, plain, right. Place 5 is half way, at (82,
  // 22).
  for (int i = 0; i <= 10; ++i) toss.push_back({{i % 4 == 1 ? left : i % 4 == 3 ? right : ball, between(i / 10., 30)}});
  for (int i = 0; i <= 6; ++i) back.push_back({{ball, {OTHER.x - i * 9, OTHER.y + i * i}}});
  Point rest{OTHER.x, 48};
  all.add("toss", toss, "NORMAL");
  all.add("back", back, "NORMAL");
  all.add("shake", {{{ball, rest}}, {{left, rest}}, {{ball, rest}}, {{right, rest}}, {{ball, rest}}}, "NORMAL", true);
  all.add("poof", {{{figure("puff"), OTHER}}, {{figure("cloud"), OTHER}}, {{figure("burst"), OTHER}}}, "HFLIP");
  // Names are in capitals here, as add() makes them. Sheet 0 fits since all figures used above lie
  // on it.
  auto play = [&](std::string_view id, std::string_view name, int delay) {
    moves.child(id).child("seq").append(subanimation(name, 0, delay));
  };
  for (std::string_view id : {"TOSS_ANIM", "GREATTOSS_ANIM", "ULTRATOSS_ANIM"}) play(id, "TOSS", 2);
  play("BLOCKBALL_ANIM", "BACK", 2);
  play("SHAKE_ANIM", "SHAKE", 5);
  play("POOF_ANIM", "POOF", 5);
}

}  // namespace

void writeBattleAnims(Cartridge& cartridge) {
  Animations all;
  auto moves = table();
  addBalls(all, *moves);
  for (const auto& [id, steps] : PLAYS) {
    Table& rows = moves->child(id).child("seq");
    for (const std::string& step : split(steps)) {
      Ref<Table> row = table({{"effect", step}});
      if (!step.starts_with("SE_")) {
        // Splits at the first blank only, since figures such as "flame 2" have one in their own
        // name.
        size_t space = step.find(' ');
        const Figure* shown = figure(std::string_view(step).substr(space + 1));
        const Path& way = pathOf(std::string_view(step).substr(0, space));
        std::string name = all.add(step, way.frames(shown), way.type);
        // The sheet is that of the figure named in the step. Large figures shown by "on", which
        // has just three frames, get a delay of 4 instead of 2.
        row = subanimation(name, shown->sheet, shown->large && step.starts_with("on ") ? 4 : 2);
      }
      // The first row of a move carries the move's name as its sound, even if it is an effect: for
      // BODY_SLAM that is SE_SHAKE_SCREEN. This is asked before the append, while `rows` is still
      // empty. Animations that belong to no move get no sound.
      if (rows.size() == 0 && !id.ends_with("_ANIM") && id != "ANIM_B1") row->set("sound", id);
      rows.append(row);
    }
  }
  auto sheets = table(), drift = table();
  // The keys must match Figure::sheet. 128 × 40 pixels make 16 × 5 tiles, thus 80.
  for (int sheet : {0, 1})
    sheets->set(
        sheet,
        table({{"path", "assets/generated/battle/anim" + std::to_string(sheet) + ".png"}, {"tiles", 80}, {"width", 128}, {"height", 40}}));
  // Repeats the nine values over the keys 0 to 61; the last one, with remainder 7, gets 1.
  for (int i = 0; i < 62; ++i) drift->set(i, std::array{0, 1, 1, 2, 2, 2, 1, 1, 0}[size_t(i % 9)]);
  cartridge.data("battle_anims", table({{"moveAnims", moves}, {"idEffects", table()}, {"tilesheets", sheets}, {"fallingDeltaXs", drift}}));
  all.write(cartridge);
}

}  // namespace practice::gen1
