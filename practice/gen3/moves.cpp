#include "practice/gen3/tables.hpp"
#include "practice/words/words.hpp"

namespace practice::gen3 {

int typeId(std::string_view type) {
  constexpr std::string_view TYPES[] = {"NORMAL",  "FIGHTING", "FLYING", "POISON", "GROUND",   "ROCK",         "BUG", "GHOST",  "STEEL",
                                        "MYSTERY", "FIRE",     "WATER",  "GRASS",  "ELECTRIC", "PSYCHIC_TYPE", "ICE", "DRAGON", "DARK"};
  return int(std::ranges::find(TYPES, type) - TYPES);
}

namespace {

constexpr std::string_view TYPE_NAMES[] = {"PLAIN", "SCUFFLE", "AIR",   "SOUR", "EARTH", "STONE", "BUG",   "GHOST",  "TIN",
                                           "?",     "FIRE",    "WATER", "LEAF", "SPARK", "MIND",  "FROST", "DRAGON", "MISCHIEF"};

// Only the third generation has these.
constexpr MoveWords LATER[] = {
    {290, "SECRET_POWER", "LOOSE BRICK", "NORMAL", 70, 100, 20, "", "", 0, 30},
    {291, "DIVE", "HOLD BREATH", "WATER", 60, 100, 10, "", "", 155, 0},
};

struct Priority {
  int move, priority;
};
constexpr Priority PRIORITIES[] = {{98, 1}, {182, 2}, {183, 1}, {197, 2}, {245, 2}, {233, -5}, {46, -6}, {18, -6}};

bool helpsItself(const MoveWords& move) {
  if (move.power) return false;
  for (std::string_view word :
       {"_UP", "HEAL", "REST", "REFLECT", "LIGHT_SCREEN", "MIST", "FOCUS", "SUBSTITUTE", "PROTECT", "ENDURE", "SPLASH", "TELEPORT"})
    if (move.second.find(word) != std::string_view::npos) return true;
  return false;
}

}  // namespace

void writeMoves(Cartridge& cartridge) {
  constexpr int CONTACT = 1, PROTECT = 2, MIRROR = 16, FLINCH = 32, SELECTED = 0, USER = 16;
  auto names = table(), rows = table({}), types = table();
  rows->set(0, table({{"power", 0},
                      {"type", 0},
                      {"accuracy", 0},
                      {"pp", 0},
                      {"effect", 0},
                      {"secondaryChance", 0},
                      {"target", 0},
                      {"priority", 0},
                      {"flags", 0}}));
  auto add = [&](const MoveWords& move) {
    int type = typeId(move.type);
    bool own = helpsItself(move);
    auto priority = std::ranges::find(PRIORITIES, move.number, &Priority::move);
    int flags = own ? 0 : PROTECT | MIRROR | (move.power && type < 9 ? CONTACT | FLINCH : 0);
    names->set(move.number, move.name);
    rows->set(move.number, table({{"power", move.power},
                                  {"type", type},
                                  {"accuracy", own ? 0 : move.accuracy},
                                  {"pp", move.pp},
                                  {"effect", move.third},
                                  {"secondaryChance", move.chance},
                                  {"target", own ? USER : SELECTED},
                                  {"priority", priority == std::end(PRIORITIES) ? 0 : priority->priority},
                                  {"flags", flags}}));
  };
  for (const MoveWords& move : moveWords()) add(move);
  for (const MoveWords& move : LATER) add(move);
  for (size_t i = 0; i < std::size(TYPE_NAMES); ++i) types->set(int(i), TYPE_NAMES[i]);
  cartridge.data(ROOT + "kivvet/move_names.tdat", names);
  cartridge.data(ROOT + "kivvet/battle_moves.tdat", table({{"moves", rows}}));
  cartridge.data(ROOT + "kivvet/type_names.tdat", types);
}

}  // namespace practice::gen3
