/*
 * Holds the table of items and writes it to the cartridge. writeItems() walks the table once and
 * fills three lists side by side, for ids, number fields and names, then hands them over under the
 * key "item". Position is what ties an id to its record and its name, so the three lists must grow
 * together.
 */
#include "practice/gen1/tables.hpp"

namespace practice::gen1 {
namespace {

// The teaches field does double duty: empty for a plain item, KEY for a key item, otherwise the id
// of the move that a machine teaches.
struct Item {
  std::string_view id, name;
  int price = 0;
  std::string_view teaches = {};  // "-": a key item
};
// Compared by content with teaches, so no move may have this as its id.
constexpr std::string_view KEY = "-";

// The order here is the order in which ids, records and names are written. An entry without a
// price keeps 0, which does not make it a key item: MASTER_BALL has neither a price nor the KEY
// mark. Prices go into a u16 and so may not pass 65535.
constexpr Item ITEMS[] = {
    {"POTION", "TONIC", 200},
    {"SUPER_POTION", "GOOD TONIC", 550},
    {"HYPER_POTION", "FINE TONIC", 1200},
    {"MAX_POTION", "BEST TONIC", 2200},
    {"FRESH_WATER", "WELL WATER", 180},
    {"SODA_POP", "FIZZY POP", 280},
    {"LEMONADE", "LEMON FIZZ", 340},
    {"FULL_RESTORE", "GRAN'S SOUP", 2800},
    {"ANTIDOTE", "HERB DROPS", 100},
    {"BURN_HEAL", "COOL CREAM", 220},
    {"ICE_HEAL", "HOT BOTTLE", 220},
    {"AWAKENING", "ALARM BELL", 200},
    {"PARLYZ_HEAL", "KNEE RUB", 200},
    {"FULL_HEAL", "COUGH SYRUP", 580},
    {"REVIVE", "STRONG TEA", 1400},
    {"MAX_REVIVE", "BREAKFAST", 3600},
    {"ETHER", "OAT BISCUIT", 900},
    {"MAX_ETHER", "OAT CAKE", 1500},
    {"ELIXIR", "PICNIC BOX", 2200},
    {"MAX_ELIXIR", "PICNIC FEAST", 3800},
    {"HP_UP", "PORRIDGE", 9000},
    {"PROTEIN", "LENTILS", 9000},
    {"IRON", "DARK BREAD", 9000},
    {"CARBOS", "NOODLES", 9000},
    {"CALCIUM", "OLD CHEESE", 9000},
    {"RARE_CANDY", "BIRTHDAY BUN", 4800},
    {"PP_UP", "LONG REST", 8800},
    {"MOON_STONE", "MOON PEBBLE", 2000},
    {"FIRE_STONE", "STOVE PEBBLE", 2000},
    {"THUNDER_STONE", "LAMP PEBBLE", 2000},
    {"WATER_STONE", "POND PEBBLE", 2000},
    {"LEAF_STONE", "MOSS PEBBLE", 2000},
    {"REPEL", "ONION SPRAY", 320},
    {"SUPER_REPEL", "GARLIC SPRAY", 480},
    {"MAX_REPEL", "CHEESE SPRAY", 660},
    {"ESCAPE_ROPE", "WAY-OUT ROPE", 500},
    {"X_ATTACK", "PEPPER", 480},
    {"X_DEFEND", "THICK SCARF", 520},
    {"X_SPEED", "COFFEE", 340},
    {"X_SPECIAL", "THINKING CAP", 340},
    {"X_ACCURACY", "SPECTACLES", 900},
    {"GUARD_SPEC", "UMBRELLA", 680},
    {"DIRE_HIT", "LUCKY BUTTON", 620},
    {"KIV_DOLL", "KIV DOLL", 950},
    {"KIV_BALL", "KIV BALL", 200},
    {"GREAT_BALL", "NEAT BALL", 560},
    {"ULTRA_BALL", "GRAND BALL", 1150},
    {"MASTER_BALL", "SURE BALL"},
    {"SAFARI_BALL", "MEADOW BALL"},
    {"NUGGET", "GOLD LUMP", 9800},
    {"TOWN_MAP", "TOWN MAP", 0, KEY},
    {"MENTORS_PARCEL", "PARCEL", 0, KEY},
    {"BICYCLE", "BICYCLE", 0, KEY},
    {"BIKE_VOUCHER", "BIKE VOUCHER", 0, KEY},
    {"ITEMFINDER", "FINDING FORK", 0, KEY},
    {"OLD_ROD", "BENT ROD", 0, KEY},
    {"GOOD_ROD", "GOOD ROD", 0, KEY},
    {"SUPER_ROD", "PROUD ROD", 0, KEY},
    {"KIV_FLUTE", "KIV FLUTE", 0, KEY},
    {"EXP_ALL", "SHARED DIARY", 0, KEY},
    {"COIN_CASE", "COIN PURSE", 0, KEY},
    {"S_S_TICKET", "SHIP TICKET", 0, KEY},
    {"CORP_SCOPE", "VARRO SCOPE", 0, KEY},
    {"LIFT_KEY", "LIFT KEY", 0, KEY},
    {"SECRET_KEY", "RUSTY KEY", 0, KEY},
    {"GOLD_TEETH", "GOLD TEETH", 0, KEY},
    {"DOME_FOSSIL", "ROUND FOSSIL", 0, KEY},
    {"HELIX_FOSSIL", "CURLY FOSSIL", 0, KEY},
    {"OLD_AMBER", "OLD RESIN", 0, KEY},
    {"R1_BADGE_1", "ACORN PIN", 0, KEY},
    {"R1_BADGE_2", "PUDDLE PIN", 0, KEY},
    {"R1_BADGE_3", "LANTERN PIN", 0, KEY},
    {"R1_BADGE_4", "CLOVER PIN", 0, KEY},
    {"R1_BADGE_5", "TEAPOT PIN", 0, KEY},
    {"R1_BADGE_6", "COMPASS PIN", 0, KEY},
    {"R1_BADGE_7", "KETTLE PIN", 0, KEY},
    {"R1_BADGE_8", "SPADE PIN", 0, KEY},
    {"HM_CUT", "HM01", 0, "CUT"},
    {"HM_FLY", "HM02", 0, "FLY"},
    {"HM_SURF", "HM03", 0, "SURF"},
    {"HM_STRENGTH", "HM04", 0, "STRENGTH"},
    {"HM_FLASH", "HM05", 0, "FLASH"},
    {"TM_FISSURE", "TM27", 0, "FISSURE"},
    {"TM_DIG", "TM28", 2000, "DIG"},
    {"TM_BIDE", "TM34", 2000, "BIDE"},
    {"TM_SWIFT", "TM42", 2000, "SWIFT"},
};

}  // namespace

void writeItems(Cartridge& cartridge) {
  // Stands for "teaches no move". It is the largest number that the u8 field can hold.
  static constexpr int NONE = 255;
  std::vector<Value> ids;
  std::vector<Cartridge::Record> rows;
  std::vector<std::string> names;
  // One entry goes to each list on every turn; skipping an item in just one of them would shift
  // the names or records of those after it.
  for (const Item& item : ITEMS) {
    ids.push_back(item.id);
    names.emplace_back(item.name);
    bool machine = !item.teaches.empty() && item.teaches != KEY;
    // POTION becomes {200, 0, 255}, BICYCLE {0, 1, 255} and HM_CUT {0, 0, "CUT"}. The machines are
    // thus not flagged as key items, even those with a price of 0. A move goes in by its id, under
    // the "move" kind given for that field below.
    rows.push_back({item.price, int(item.teaches == KEY), machine ? Value(item.teaches) : Value(NONE)});
  }
  cartridge.list("item", ids);
  // The fields are named in the order in which each row was filled: price, keyItem, teaches.
  // Changing one order means changing the other.
  cartridge.records("items", "item", "*", {{"price", "u16"}, {"keyItem", "u8", "flag"}, {"teaches", "u8", "move"}}, rows);
  cartridge.texts("items", "item", "*.name", names);
}

}  // namespace practice::gen1
