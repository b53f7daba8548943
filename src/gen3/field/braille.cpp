/*
 * Decides where a field move opens a sealed wall, and answers the puzzles that scripts ask about.
 * chamberHere matches the player's cell, the map and an unset flag against a table; open then
 * swaps the metatiles and sets that flag, after which the same chamber is no longer found. The
 * walking puzzle keeps its progress in three script variables and two temporary flags, so it has
 * to be asked about on each step. installSpecials hands these checks and the camera shake to
 * scripts and must run once the script space exists.
 */
#include "gen3/field/braille.hpp"

#include "gen3/audio/audio.hpp"
#include "gen3/creatures/party.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/field_view.hpp"
#include "gen3/field/travel.hpp"
#include "gen3/scripts/space.hpp"

namespace gen3 {

struct Braille::Chamber {
  // Must equal the profile's dunlow(), so each edition sees only its own three rows.
  bool dunlow;
  std::string_view move, map, flag;  // the flag is set once it is open
  // Both ends count: 9 to 11 means three cells in row y.
  int x0, x1, y;                     // the cells where the move works
  // Top left corner of the block of three by two cells that open replaces.
  Cell entrance;
};

static constexpr Braille::Chamber CHAMBERS[] = {
    {false, "DIG", "BRAILLE_CHAMBER_OUTER_ROOM", "FLAG_SYS_BRAILLE_DIG", 9, 11, 3, {9, 1}},
    {false, "ROCK_SMASH", "ROCK_GOLEM_CHAMBER", "FLAG_SYS_ROCK_GOLEM_PUZZLE_COMPLETED", 5, 7, 23, {7, 19}},
    {false, "FLASH", "STEEL_GOLEM_CHAMBER", "FLAG_SYS_STEEL_GOLEM_PUZZLE_COMPLETED", 8, 8, 25, {7, 19}},
    {true, "DIG", "BRAILLE_CHAMBER_OUTER_ROOM", "FLAG_SYS_BRAILLE_DIG", 9, 11, 3, {9, 1}},
    {true, "STRENGTH", "ROCK_GOLEM_CHAMBER", "FLAG_SYS_BRAILLE_STRENGTH", 9, 11, 23, {7, 19}},
    {true, "FLY", "STEEL_GOLEM_CHAMBER", "FLAG_SYS_BRAILLE_FLY", 8, 8, 25, {7, 19}},
};

// `name` is a map's name on the cartridge; the session may also know the map by this program's own id.
static bool isMap(const Game& game, std::string_view name) {
  const std::string& map = game.session->map;
  // The prefix is checked first, so substr never starts past the end of a shorter name.
  if (map.starts_with(game.profile().map.enginePrefix) && map.substr(game.profile().map.enginePrefix.size()) == name) return true;
  const auto place = game.constantSet().map("MAP_" + std::string(name));
  // The other way goes through the map's group and number. An empty session map is ruled out
  // first, so it cannot equal an empty id from the catalog.
  return place && !map.empty() && game.catalog.mapIdFor(place->group, place->num) == map;
}

static int flagOf(const Game& game, std::string_view name) { return int(game.constantSet().require("flags", name)); }

const Braille::Chamber* Braille::chamberHere() const {
  const Game& game = field_.game;
  if (!game.session || !game.profile().dunmere()) return nullptr;
  const int x = game.player->cellX, y = game.player->cellY;
  for (const Chamber& chamber : CHAMBERS) {
    // The plain comparisons come first, so map names and flags are looked up only for a row whose
    // cells fit.
    if (chamber.dunlow != game.profile().dunlow() || y != chamber.y || x < chamber.x0 || x > chamber.x1) continue;
    if (isMap(game, chamber.map) && !game.flags.getFlag(Value(game.session), flagOf(game, chamber.flag))) return &chamber;
  }
  return nullptr;
}

std::string_view Braille::chamberMove() const {
  const Chamber* chamber = chamberHere();
  return chamber ? chamber->move : std::string_view();
}

bool Braille::open(std::string_view move) {
  Game& game = field_.game;
  const Chamber* chamber = chamberHere();
  // Compares against the one chamber at this spot, so a wrong move changes neither map nor flag.
  if (!chamber || chamber->move != move) return false;
  struct Part {
    std::string_view label;
    bool wall;
  };
  static constexpr Part PARTS[] = {{"TopLeft", false},   {"TopMid", false},    {"TopRight", false},
                                   {"BottomLeft", true}, {"BottomMid", false}, {"BottomRight", true}};
  for (int i = 0; i < 6; ++i) {
    const std::string label = "METATILE_Cave_BrailleChamberEntrance_" + std::string(PARTS[i].label);
    // PARTS runs row by row: i = 4 is BottomMid, one right and one down, which for an entrance at
    // (9, 1) is (10, 2). Only the lower corners are walls, which leaves the middle open to walk
    // through.
    field_.travel->setMetatile(chamber->entrance.x + i % 3, chamber->entrance.y + i / 3,
                               int(game.constantSet().require("metatile_labels", label)), PARTS[i].wall);
  }
  if (game.audio) game.audio->playSe("SE_BANG");
  game.flags.setFlag(Value(game.session), flagOf(game, chamber->flag), true);
  return true;
}

// --- the chamber that opens after a walk around it

const std::array<Cell, Braille::STEPS> Braille::ICE_GOLEM_PATH{
    {{4, 21},  {5, 21},  {6, 21},  {7, 21},  {8, 21},  {9, 21},  {10, 21}, {11, 21}, {12, 21}, {12, 22}, {12, 23}, {13, 23},
     {13, 24}, {13, 25}, {13, 26}, {13, 27}, {12, 27}, {12, 28}, {4, 29},  {5, 29},  {6, 29},  {7, 29},  {8, 29},  {9, 29},
     {10, 29}, {11, 29}, {12, 29}, {4, 28},  {4, 27},  {3, 27},  {3, 26},  {3, 25},  {3, 24},  {3, 23},  {4, 23},  {4, 22}}};

bool Braille::shouldDoIceGolemPuzzle() {
  Game& game = field_.game;
  if (!game.session || !isMap(game, "ICE_GOLEM_CHAMBER")) return false;
  const Value store(game.session);
  const int started = flagOf(game, "FLAG_TEMP_ICE_GOLEM_PUZZLE_STARTED"), failed = flagOf(game, "FLAG_TEMP_ICE_GOLEM_PUZZLE_FAILED");
  // Nothing is recorded before the puzzle has started, after a failure or once it is completed.
  if (game.flags.getFlag(store, flagOf(game, "FLAG_SYS_BRAILLE_ICE_GOLEM_COMPLETED")) || !game.flags.getFlag(store, started) ||
      game.flags.getFlag(store, failed))
    return false;
  const Cell here{game.player->cellX, game.player->cellY};
  const auto step = std::ranges::find(ICE_GOLEM_PATH, here);
  // One cell off the path fails the attempt. Clearing `started` as well makes later calls return
  // early.
  if (step == ICE_GOLEM_PATH.end()) {
    game.flags.setFlag(store, failed, true);
    game.flags.setFlag(store, started, false);
    return false;
  }
  // 36 cells fill two variables of 16 bits and 4 bits of the third, hence 0xF. Changing STEPS or
  // the path means changing these too.
  static constexpr int BITS = 16, WHOLE[] = {0xFFFF, 0xFFFF, 0xF};
  const int n = int(step - ICE_GOLEM_PATH.begin());
  bool all = true;
  for (int i = 0; i < 3; ++i) {
    const int variable = int(game.constantSet().require("vars", "VAR_ICE_GOLEM_STEPS_" + std::to_string(i + 1)));
    int walked = game.flags.getVar(store, variable);
    // The cell's place in the path picks the variable and the bit: (12, 28) is number 17, so bit 1
    // of the second variable. Walking a cell twice changes nothing, and the order of the walk is
    // not checked.
    if (n / BITS == i) game.flags.setVar(store, variable, walked |= 1 << n % BITS);
    all &= walked == WHOLE[i];
  }
  // A full set is not enough: the answer is yes only while the player stands on (8, 21).
  return all && here == Cell{8, 21};
}

bool Braille::checkChamberPartyOrder() const {
  const Game& game = field_.game;
  if (!game.session || !game.session->party) return false;
  auto species = [&](int place) {
    const Ref<Creature> dez = Creature::at(*game.session->party, place, game.kivvet);
    // An egg counts as SPECIES_EGG, so at the end of the party it is the last member and hides the
    // creature before it.
    return !dez ? 0 : dez->egg() ? Kivvet::SPECIES_EGG : dez->species;
  };
  // Places count from 1. Empty ones at the end are skipped, so a short party is judged by its last
  // filled place.
  int last = Party::SIZE;
  while (last > 0 && !species(last)) --last;
  const ConstantSet& constants = game.constantSet();
  return last > 0 && species(1) == int(constants.require("species", "SPECIES_CHAMBER_LEAD")) &&
         species(last) == int(constants.require("species", "SPECIES_CHAMBER_TAIL"));
}

void Braille::shake(bool longer, std::function<void()> done) {
  constexpr int PERIOD = 5;
  field_.game.tasks.spawn(
      [this, frames = 0, amplitude = longer ? 2.f : 3.f, left = longer ? 50 : 2]() mutable {
        if (++frames % PERIOD) return false;
        amplitude = -amplitude;
        field_.view->setCameraPanning(0, --left ? amplitude : 0);
        return left == 0;
      },
      [done = std::move(done)](int) {
        if (done) done();
      });
}

// --- specials for scripts, by the cartridge's names

void Braille::installSpecials() {
  if (!field_.game.space) return;
  auto& specials = field_.game.space->specials;
  auto answer = [](bool yes) { return Space::SpecialAnswer{false, int(yes)}; };
  auto shaking = [this](bool longer) {
    return [this, longer](ScriptContext& run) {
      // The special returns long before the shake ends. Both callbacks share this flag, so the
      // script's wait sees the end, and each call gets a flag of its own.
      auto over = std::make_shared<bool>(false);
      run.stateWait = [over] { return *over; };
      shake(longer, [over] { *over = true; });
      return Space::SpecialAnswer{};
    };
  };
  specials["CheckChamberPartyOrder"] = [=, this](ScriptContext&) { return answer(checkChamberPartyOrder()); };
  specials["ShouldDoBrailleIceGolemPuzzle"] = [=, this](ScriptContext&) { return answer(shouldDoIceGolemPuzzle()); };
  specials["ShouldDoBrailleRockGolemEffectOld"] = [=](ScriptContext&) { return answer(false); };
  specials["DoBrailleChamberShakingEffect_Long"] = shaking(true);
  specials["DoBrailleChamberShakingEffect_Short"] = shaking(false);
}

}  // namespace gen3
