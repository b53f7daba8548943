/*
 * Writes a cartridge's item tables: prices, pockets, held effects, machines, names and
 * descriptions. writeItems() puts an empty entry first, then the items of itemInfo() that stays()
 * lets through, then the machines. Ids, rows, names and descriptions are filled side by side, so
 * one position means the same item in all of them. itemNumber() counts with the same filter and
 * has to give the positions that writeItems() hands out.
 */
#include "practice/gen2/tables.hpp"
#include "practice/words/words.hpp"

namespace practice::gen2 {
namespace {

constexpr std::string_view BALLS =
    "KIV_BALL, GREAT_BALL, ULTRA_BALL, MASTER_BALL, SAFARI_BALL, PARK_BALL, FRIEND_BALL, HEAVY_BALL, LEVEL_BALL, LURE_BALL, FAST_BALL, "
    "MOON_BALL, LOVE_BALL";
constexpr std::string_view KEYS =
    "TOWN_MAP, BICYCLE, ITEMFINDER, OLD_ROD, GOOD_ROD, SUPER_ROD, COIN_CASE, S_S_TICKET, LIFT_KEY, BASEMENT_KEY, TRI_PASS, RAINBOW_PASS";
// Items that only the first generation has.
constexpr std::string_view GONE =
    "MENTORS_PARCEL, BIKE_VOUCHER, KIV_FLUTE, EXP_ALL, CORP_SCOPE, SECRET_KEY, GOLD_TEETH, DOME_FOSSIL, HELIX_FOSSIL, OLD_AMBER";

// An item without an entry in the table below gets the parameter 0 and the effect NONE in its row.
struct Held {
  std::string_view item, effect;
  int parameter;
};
// Items may share an effect and differ in the parameter, as BERRY with 10 and GREAT_BERRY with 30
// do. The order of the entries sets the order of the list "held".
constexpr Held HELD[] = {
    {"BERRY", "HELD_BERRY", 10},
    {"GREAT_BERRY", "HELD_BERRY", 30},
    {"BERRY_JUICE", "HELD_BERRY", 20},
    {"LEFTOVERS", "HELD_LEFTOVERS", 10},
    {"MYSTERYBERRY", "HELD_RESTORE_PP", 5},
    {"PSNCUREBERRY", "HELD_HEAL_POISON", 0},
    {"MINT_BERRY", "HELD_HEAL_SLEEP", 0},
    {"ICE_BERRY", "HELD_HEAL_BURN", 0},
    {"BURNT_BERRY", "HELD_HEAL_FREEZE", 0},
    {"PRZCUREBERRY", "HELD_HEAL_PARALYZE", 0},
    {"MIRACLEBERRY", "HELD_HEAL_STATUS", 0},
    {"BITTER_BERRY", "HELD_HEAL_CONFUSION", 0},
    {"EARMUFFS", "HELD_PREVENT_CONFUSE", 0},
    {"QUICK_CLAW", "HELD_QUICK_CLAW", 60},
    {"SCOPE_LENS", "HELD_CRITICAL_UP", 0},
    {"FOCUS_BAND", "HELD_FOCUS_BAND", 30},
    {"BRIGHTPOWDER", "HELD_BRIGHTPOWDER", 20},
    {"KINGS_ROCK", "HELD_FLINCH", 30},
    {"PINK_BOW", "HELD_NORMAL_BOOST", 10},
    {"BLACK_BELT", "HELD_FIGHTING_BOOST", 10},
    {"SHARP_BEAK", "HELD_FLYING_BOOST", 10},
    {"POISON_BARB", "HELD_POISON_BOOST", 10},
    {"SOFT_SAND", "HELD_GROUND_BOOST", 10},
    {"HARD_STONE", "HELD_ROCK_BOOST", 10},
    {"SILVERPOWDER", "HELD_BUG_BOOST", 10},
    {"SPELL_TAG", "HELD_GHOST_BOOST", 10},
    {"METAL_COAT", "HELD_STEEL_BOOST", 10},
    {"CHARCOAL", "HELD_FIRE_BOOST", 10},
    {"MYSTIC_WATER", "HELD_WATER_BOOST", 10},
    {"MIRACLE_SEED", "HELD_GRASS_BOOST", 10},
    {"MAGNET_TOY", "HELD_ELECTRIC_BOOST", 10},
    {"TWISTEDSPOON", "HELD_PSYCHIC_BOOST", 10},
    {"NEVERMELTICE", "HELD_ICE_BOOST", 10},
    {"DRAGON_SCALE", "HELD_DRAGON_BOOST", 10},
    {"BLACKGLASSES", "HELD_DARK_BOOST", 10},
};

// Names have to begin with HM or TM: these two letters go into the id, and the first one decides
// whether the machine can be tossed.
struct Machine {
  std::string_view name, move;
  int price;
};
// Machines of the first generation keep their numbers here.
constexpr Machine MACHINES[] = {
    {"HM01", "CUT", 0},
    {"HM02", "FLY", 0},
    {"HM03", "SURF", 0},
    {"HM04", "STRENGTH", 0},
    {"HM05", "FLASH", 0},
    {"HM06", "WHIRLPOOL", 0},
    {"HM07", "WATERFALL", 0},
    {"TM01", "CURSE", 3000},
    {"TM02", "HEADBUTT", 2000},
    {"TM03", "ROLLOUT", 2000},
    {"TM04", "ROAR", 1000},
    {"TM05", "SWAGGER", 1000},
    {"TM06", "TOXIC", 3000},
    {"TM07", "ROCK_SMASH", 1000},
    {"TM08", "PSYCH_UP", 1000},
    {"TM09", "HIDDEN_POWER", 3000},
    {"TM10", "SUNNY_DAY", 2000},
    {"TM11", "BUBBLEBEAM", 2000},
    {"TM12", "SWEET_SCENT", 1000},
    {"TM13", "ICE_BEAM", 3000},
    {"TM14", "SNORE", 1000},
    {"TM15", "HYPER_BEAM", 7500},
    {"TM16", "ICY_WIND", 2000},
    {"TM17", "PROTECT", 3000},
    {"TM18", "DOUBLE_KICK", 1000},
    {"TM19", "RAIN_DANCE", 2000},
    {"TM20", "ENDURE", 3000},
    {"TM21", "MEGA_DRAIN", 2000},
    {"TM22", "FRUSTRATION", 1000},
    {"TM23", "SOLARBEAM", 3000},
    {"TM24", "THUNDERBOLT", 3000},
    {"TM25", "RETURN", 1000},
    {"TM26", "EARTHQUAKE", 3000},
    {"TM27", "FISSURE", 3000},
    {"TM28", "DIG", 2000},
    {"TM29", "PSYCHIC_M", 3000},
    {"TM30", "MUD_PIE", 1000},
    {"TM31", "MIMIC", 1000},
    {"TM32", "SHARP_ELBOW", 2000},
    {"TM33", "ATTRACT", 3000},
    {"TM34", "BIDE", 2000},
    {"TM35", "METRONOME", 2000},
    {"TM36", "SELFDESTRUCT", 3000},
    {"TM37", "SLEEP_TALK", 1000},
    {"TM38", "FLAMETHROWER", 3000},
    {"TM39", "WING_ATTACK", 2000},
    {"TM40", "THIEF", 3000},
    {"TM41", "REST", 2000},
    {"TM42", "SWIFT", 2000},
    {"TM43", "NIGHTMARE", 2000},
    {"TM44", "DEFENSE_CURL", 1000},
    {"TM45", "FURY_CUTTER", 2000},
    {"TM46", "CONFUSION", 1000},
    {"TM47", "SANDSTORM", 2000},
    {"TM48", "FIRE_PUNCH", 3000},
    {"TM49", "TWISTER", 2000},
    {"TM50", "SUBSTITUTE", 2000},
};

// Compares whole names after splitting. A plain search in the text would also find COIN in
// COIN_CASE.
bool has(std::string_view names, std::string_view id) {
  auto all = split(names);
  return std::ranges::find(all, id) != all.end();
}
// An item dropped in itemNumber() but not in writeItems(), or the other way round, would shift the
// numbers of those after it, so both ask here.
bool stays(const ItemInfo& item) { return !has(GONE, item.id) && !item.id.starts_with("R1_BADGE"); }

// The number is left out: TM24 with THUNDERBOLT becomes TM_THUNDERBOLT. Ids stay distinct as long
// as no move appears twice among the TMs or twice among the HMs.
std::string machineId(const Machine& machine) { return std::string(machine.name.substr(0, 2)) + "_" + std::string(machine.move); }

}  // namespace

// The first item that stays has number 1, because position 0 belongs to the empty entry of
// writeItems().
int itemNumber(std::string_view id) {
  int number = 0;
  for (const ItemInfo& item : itemInfo()) {
    if (!stays(item)) continue;
    ++number;
    if (item.id == id) return number;
  }
  // Also reached for an item that stays() drops, since the loop skips it before comparing ids.
  throw std::runtime_error("no item called " + std::string(id));
}

void writeItems(Cartridge& cartridge) {
  // Marks "no move" and "no held effect". It is the largest value of a u8 column, so neither list
  // may grow to a 256th entry.
  static constexpr int NONE = 255;
  // All four vectors start with one entry for "no item", and each loop below adds one to each of
  // them. Leaving one out would pair names with the wrong rows.
  std::vector<Value> ids{{}};
  std::vector<Cartridge::Record> rows{{0, 0, 0, 0, NONE, 0}};
  std::vector<std::string> names{""}, labels{""};
  std::vector<Value> effects;
  // Each effect is listed once, where it first appears: HELD_BERRY comes from BERRY, and
  // GREAT_BERRY adds nothing.
  for (const Held& held : HELD)
    if (std::ranges::find(effects, Value(held.effect)) == effects.end()) effects.push_back(held.effect);
  cartridge.list("pocket", {"ITEM", "BALL", "KEY_ITEM", "TM_HM"});
  cartridge.list("held", effects);
  cartridge.list("flag", {false, true});
  for (const ItemInfo& item : itemInfo()) {
    if (!stays(item)) continue;
    // The end of HELD means that the item has no held effect; the entry is read only if found is
    // true.
    auto held = std::ranges::find(HELD, item.id, &Held::item);
    bool key = has(KEYS, item.id), found = held != std::end(HELD);
    ids.push_back(item.id);
    names.emplace_back(item.name);
    labels.push_back(labelOf(item));
    // The ball list is asked before the key items, and what is in neither goes to the pocket ITEM.
    // Key items get 0 for canToss.
    rows.push_back({item.price,
                    has(BALLS, item.id) ? "BALL"
                    : key               ? "KEY_ITEM"
                                        : "ITEM",
                    int(!key), found ? held->parameter : 0, NONE, found ? Value(held->effect) : Value(NONE)});
  }
  // Machines follow the items, so their positions move whenever an item is added or dropped.
  for (const Machine& machine : MACHINES) {
    ids.emplace_back(machineId(machine));
    names.emplace_back(machine.name);
    labels.emplace_back();
    // TM13 gives 3000, TM_HM, 1, 0, ICE_BEAM and NONE; an HM has 0 in the third place and can't be
    // tossed.
    rows.push_back({machine.price, "TM_HM", int(machine.name[0] == 'T'), 0, machine.move, NONE});
  }
  cartridge.list("item", ids);
  // Columns stand in the order of the values in a row. A third word names the list that the value
  // belongs to; the list "move" is set up by writeMoves().
  cartridge.records("items", "item", "*",
                    {{"price", "u16"},
                     {"pocket", "u8", "pocket"},
                     {"canToss", "u8", "flag"},
                     {"heldParameter", "u8"},
                     {"teaches", "u8", "move"},
                     {"heldEffect", "u8", "held"}},
                    rows);
  cartridge.texts("items", "item", "*.name", names);
  cartridge.texts("items", "item", "*.description", labels);
  cartridge.data("items", table({{"trophy", "CLOCK"}}), "GRANDFATHER_BOX");  // a decoration comes out
}

// Machines in their order, as species list them.
std::vector<std::string_view> machineMoves() {
  // The seven HMs come first, so TM01 is at index 7.
  std::vector<std::string_view> moves;
  for (const Machine& machine : MACHINES) moves.push_back(machine.move);
  return moves;
}

}  // namespace practice::gen2
