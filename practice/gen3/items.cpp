/*
 * Builds the item table of a cartridge and writes it to items/pack.tdat, with an ITEM_ constant
 * for each new row. writeItems feeds one ItemPack from four sources in turn: BOTH_LATER, the list
 * that `dunmere` chooses, itemInfo(), and at last the machines. For each number ItemPack::add
 * looks up the pocket, the use, the held effect and the effect bytes in the tables at the top. The
 * first row under a number stays, so the order of the sources decides whose name and price win.
 */
#include "base/format.hpp"
#include "practice/gen3/script_text.hpp"
#include "practice/gen3/tables.hpp"
#include "practice/words/words.hpp"

namespace practice::gen3 {
namespace {

// The numbers run on without a gap: 58 machines less 8 hidden ones leave 50, which take 289 to
// 338, and the hidden ones take 339 to 346. The range from 289 to 346 in USES has to change along
// with these.
constexpr int FIRST_MACHINE = 289, FIRST_HIDDEN = 339, MACHINES = 58, HIDDEN = 8;
// writeItems reads HIDDEN_MOVES up to index HIDDEN - 1, so a list of another length has to stop
// the build.
static_assert(std::size(HIDDEN_MOVES) == HIDDEN);

// How the items from one number to another can be used.
struct Use {
  // Both ends belong to the range; a single item has the same number twice.
  int first, last;
  std::string_view pocket, use;
  bool inBattle = false;
};
// The ranges do not overlap. A number between them, such as 355, gets OTHER.
constexpr Use USES[] = {
    {1, 12, "KIV_BALLS", "battle", true},
    {13, 13, "ITEMS", "heal", true},
    {14, 18, "ITEMS", "status", true},
    {19, 22, "ITEMS", "heal", true},
    {23, 23, "ITEMS", "status", true},
    {24, 25, "ITEMS", "revive", true},
    {26, 28, "ITEMS", "heal", true},
    {33, 33, "ITEMS", "revive", true},
    {34, 37, "ITEMS", "pp", true},
    {39, 41, "ITEMS", "status", true},
    {42, 43, "ITEMS", "black_white_flute"},
    {44, 44, "ITEMS", "heal", true},
    {63, 67, "ITEMS", "vitamin"},
    {68, 68, "ITEMS", "level"},
    {69, 69, "ITEMS", "pp"},
    {70, 70, "ITEMS", "vitamin"},
    {73, 80, "ITEMS", "battle", true},
    {83, 84, "ITEMS", "repel"},
    {85, 85, "ITEMS", "escape"},
    {86, 86, "ITEMS", "repel"},
    {93, 98, "ITEMS", "evo"},
    {110, 110, "ITEMS", "none"},
    {121, 132, "ITEMS", "mail"},
    {133, 137, "BERRY_POUCH", "status", true},
    {138, 138, "BERRY_POUCH", "pp", true},
    {139, 140, "BERRY_POUCH", "heal", true},
    {141, 141, "BERRY_POUCH", "status", true},
    {142, 142, "BERRY_POUCH", "heal", true},
    {143, 175, "BERRY_POUCH", "berry"},
    {176, 250, "ITEMS", "none"},
    {251, 252, "KEY_ITEMS", "bike"},
    {253, 254, "KEY_ITEMS", "key"},
    {260, 260, "KEY_ITEMS", "coin_case"},
    {261, 261, "KEY_ITEMS", "itemfinder"},
    {262, 264, "KEY_ITEMS", "rod"},
    {289, 346, "TM_CASE", "tm"},
    {350, 350, "KEY_ITEMS", "flute"},
    {360, 360, "KEY_ITEMS", "bike"},
    {361, 361, "KEY_ITEMS", "map"},
    {362, 362, "KEY_ITEMS", "vs_seeker"},
    {363, 371, "KEY_ITEMS", "key"},
    {372, 372, "KEY_ITEMS", "powder_jar"},
};
constexpr Use OTHER{0, 0, "KEY_ITEMS", "key"};

// Six bytes of flags, then their parameters.
struct ItemEffect {
  int item;
  std::array<uint8_t, 10> bytes;
  // How many of the bytes are written. The bytes alone do not tell, because zeros at the end count
  // too: item 14 has 6, and the last two are zero.
  size_t size;
};
// Some of these contain others: REVIVES includes the bit of HP, and ONE_MOVE that of ALL_MOVES. A
// row with LIKED ends in three parameters of its own: item 63 has 10 and then 5, 3, 2, which makes
// 6 + 4 = 10 bytes, while item 69 has just the three and so 9.
constexpr uint8_t HP = 4, ALL_MOVES = 8, ONE_MOVE = 0x18, ALL = 0x3F, REVIVES = 0x44, FULL = 255, HALF = 254, LIKED = 0xE0;
constexpr ItemEffect ITEM_EFFECTS[] = {
    {13, {0, 0, 0, 0, HP, 0, 20}, 7},
    {22, {0, 0, 0, 0, HP, 0, 50}, 7},
    {21, {0, 0, 0, 0, HP, 0, 200}, 7},
    {20, {0, 0, 0, 0, HP, 0, FULL}, 7},
    {19, {0, 0, 0, ALL, HP, 0, FULL}, 7},
    {26, {0, 0, 0, 0, HP, 0, 50}, 7},
    {27, {0, 0, 0, 0, HP, 0, 60}, 7},
    {28, {0, 0, 0, 0, HP, 0, 80}, 7},
    {139, {0, 0, 0, 0, HP, 0, 10}, 7},
    {142, {0, 0, 0, 0, HP, 0, 30}, 7},
    {14, {0, 0, 0, 0x10}, 6},
    {15, {0, 0, 0, 0x08}, 6},
    {16, {0, 0, 0, 0x04}, 6},
    {17, {0, 0, 0, 0x20}, 6},
    {18, {0, 0, 0, 0x02}, 6},
    {23, {0, 0, 0, ALL}, 6},
    {133, {0, 0, 0, 0x02}, 6},
    {134, {0, 0, 0, 0x20}, 6},
    {135, {0, 0, 0, 0x10}, 6},
    {136, {0, 0, 0, 0x04}, 6},
    {137, {0, 0, 0, 0x08}, 6},
    {140, {0, 0, 0, 0x01}, 6},
    {141, {0, 0, 0, ALL}, 6},
    {138, {0, 0, 0, 0, 0x18, 0, 10}, 7},
    {24, {0, 0, 0, 0, REVIVES, 0, HALF}, 7},
    {25, {0, 0, 0, 0, REVIVES, 0, FULL}, 7},
    {33, {0, 0, 0, 0, REVIVES, 0, FULL}, 7},
    {44, {0, 0, 0, 0, HP, 0, 20}, 7},
    {63, {0, 0, 0, 0, 1, LIKED, 10, 5, 3, 2}, 10},
    {64, {0, 0, 0, 0, 2, LIKED, 10, 5, 3, 2}, 10},
    {65, {0, 0, 0, 0, 0, 1 | LIKED, 10, 5, 3, 2}, 10},
    {66, {0, 0, 0, 0, 0, 2 | LIKED, 10, 5, 3, 2}, 10},
    {67, {0, 0, 0, 0, 0, 8 | LIKED, 10, 5, 3, 2}, 10},
    {34, {0, 0, 0, 0, ONE_MOVE, 0, 10}, 7},
    {35, {0, 0, 0, 0, ONE_MOVE, 0, 127}, 7},
    {36, {0, 0, 0, 0, ALL_MOVES, 0, 10}, 7},
    {37, {0, 0, 0, 0, ALL_MOVES, 0, 127}, 7},
    {69, {0, 0, 0, 0, 0x20, LIKED, 5, 3, 2}, 9},
    {73, {0, 0, 0, 0x80}, 6},
    {74, {0x20}, 6},
    {75, {1}, 6},
    {76, {0, 0x10}, 6},
    {77, {0, 1}, 6},
    {78, {0, 0, 0x10}, 6},
    {79, {0, 0, 1}, 6},
};

// Items that rules know by number and other generations lack; a name where the item is new.
struct Later {
  int number;
  // Without a name, both name and price are looked up by id in itemInfo(); the price given here
  // then counts only if the id is not found.
  std::string_view id, name = {};
  int price = 0;
};
// An id that itemInfo() knows as well keeps the number, name and price given here, because these
// rows go in first.
constexpr Later BOTH_LATER[] = {
    {12, "PREMIER_BALL", "THANKS BALL", 200},
    {33, "REVIVAL_HERB", "BITTER LEAF", 2800},
    {42, "BLACK_FLUTE", "SOOTY FLUTE", 400},
    {43, "WHITE_FLUTE", "CHALK FLUTE", 500},
    {190, "CLEANSE_TAG", "SOAP TAG", 200},
    {143, "HOTBERRY", "CHILLIBERRY", 20},
    {144, "DRYBERRY", "CRACKERBERRY", 20},
    {145, "SWEETBERRY", "SUGARBERRY", 20},
    {146, "BITTERBERRY", "COFFEEBERRY", 20},
    {147, "SOURBERRY", "PICKLEBERRY", 20},
    {148, "RED_CURRANT", "RED CURRANT", 20},
    {149, "BLACKCURRANT", "BLACKCURRANT", 20},
    {150, "QUINCE", "QUINCE", 20},
    {151, "MEDLAR", "MEDLAR", 20},
    {152, "DAMSON", "DAMSON", 20},
    {153, "ELDERBERRY", "ELDERBERRY", 20},
    {154, "MULBERRY", "MULBERRY", 20},
    {155, "CRANBERRY", "CRANBERRY", 20},
    {156, "ROWAN", "ROWAN", 20},
    {157, "CRAB_APPLE", "CRAB APPLE", 20},
    {158, "GREENGAGE", "GREENGAGE", 20},
    {159, "BULLACE", "BULLACE", 20},
    {160, "WHORTLE", "WHORTLE", 20},
    {161, "CLOUDBERRY", "CLOUDBERRY", 20},
    {162, "TAYBERRY", "TAYBERRY", 20},
    {163, "LOGANBERRY", "LOGANBERRY", 20},
    {164, "GRAPE", "GRAPE", 20},
    {165, "CHERRY", "CHERRY", 20},
    {166, "MIRABELLE", "MIRABELLE", 20},
    {167, "PHYSALIS", "PHYSALIS", 20},
    {168, "FISTBERRY", "FISTBERRY", 20},
    {169, "SHELLBERRY", "SHELLBERRY", 20},
    {170, "HASTEBERRY", "HASTEBERRY", 20},
    {171, "WITBERRY", "WITBERRY", 20},
    {172, "NERVEBERRY", "NERVEBERRY", 20},
    {173, "LUCKBERRY", "LUCKBERRY", 20},
    {174, "ODDBERRY", "ODDBERRY", 20},
    {175, "RIDDLEBERRY", "RIDDLEBERRY", 20},
    {180, "WHITE_HERBS", "WHITE HERBS", 200},
    {181, "LEAD_SOLES", "LEAD SOLES", 200},
    {184, "LULL_BELL", "LULL BELL", 200},
    {185, "COLD_SHOWER", "COLD SPRAY", 200},
    {186, "STUCK_GLOVE", "STUCK GLOVE", 200},
    {191, "MORNING_DEW", "MORNING DEW", 200},
    {192, "SHARK_TOOTH", "SHARK TOOTH", 200},
    {193, "MERMAID_PIN", "MERMAID PIN", 200},
    {194, "BACK_DOOR", "BACK DOOR", 200},
    {216, "DRAGON_BOW", "GIFT RIBBON", 200},
    {219, "DINNER_BELL", "DINNER BELL", 200},
    {220, "SEA_SOAP", "SEA SOAP", 200},
    {221, "SLEEPY_SOAP", "SLEEPY SOAP", 200},
    {355, "MIST_TICKET", "MIST TICKET"},
    {356, "KITE_TICKET", "KITE TICKET"},
    {357, "BELL_TICKET", "BELL TICKET"},
    {358, "OLD_CHART", "OLD CHART"},
};
constexpr Later KESTMAR_LATER[] = {
    {350, "KIV_FLUTE"},
    {362, "VS_SEEKER", "MATCH BELL"},
    {363, "FAME_CHECKER", "GOSSIP BOOK"},
    {364, "TM_CASE", "RECIPE BOX"},
    {365, "BERRY_POUCH", "BERRY PURSE"},
    {366, "DEMO_TV", "POCKET TV"},
    {372, "POWDER_JAR", "FLOUR JAR"},
};
constexpr Later DUNMERE_LATER[] = {
    {251, "MACH_BIKE", "RACING BIKE"},     {252, "ACRO_BIKE", "CIRCUS BIKE"}, {253, "WATERING_CAN", "WATERING CAN"},
    {254, "KIVBLOCK_CASE", "BISCUIT TIN"}, {372, "POWDER_JAR", "FLOUR JAR"},
};

// The effect of a held item, and its strength. `effect`: of the first number, the others go on from there.
struct Held {
  // Item 145 in the row {143, 147, 10, 8} gets effect 10 + 145 - 143 = 12, at strength 8.
  int first, last, effect, amount;
};
// Items 220 and 221 have rows of their own because they repeat effects of other rows at strength
// 5: 52, which 209 has too, and 22, as for 179.
constexpr Held HELD[] = {{44, 44, 1, 20},    {133, 137, 2, 0},   {138, 138, 7, 10},  {139, 139, 1, 10},  {140, 141, 8, 0},
                         {142, 142, 1, 30},  {143, 147, 10, 8},  {168, 174, 15, 4},  {179, 179, 22, 10}, {180, 182, 23, 0},
                         {183, 183, 26, 20}, {184, 186, 27, 0},  {187, 189, 30, 10}, {190, 195, 33, 0},  {196, 196, 39, 10},
                         {197, 198, 40, 0},  {199, 201, 42, 10}, {202, 202, 45, 0},  {203, 217, 46, 10}, {218, 218, 61, 0},
                         {219, 219, 62, 8},  {220, 220, 52, 5},  {221, 221, 22, 5},  {222, 225, 63, 0}};

// Null if no item has this id.
const ItemInfo* wordsOf(std::string_view id) {
  auto found = std::ranges::find(itemInfo(), id, &ItemInfo::id);
  return found == itemInfo().end() ? nullptr : &*found;
}

// Collects the rows by number. What `add` returns is the stored row itself, so a caller can put
// more fields into it before `done` hands over the table.
class ItemPack {
 public:
  ItemPack(Constants& constants) : constants_(constants) {}

  Table& add(int number, std::string_view id, std::string_view name, int price) {
    // A number that is taken gives back its row and ignores the other arguments: no field changes,
    // and no second constant is made.
    if (items_->get(number).isTable()) return *items_->get(number).table();
    auto use = std::ranges::find_if(USES, [&](const Use& u) { return number >= u.first && number <= u.last; });
    const Use& what = use == std::end(USES) ? OTHER : *use;
    bool key = what.pocket == "KEY_ITEMS";
    // battleUsage is 2 for the use "battle", 1 for other uses allowed in battle, else 0: item 1
    // gets 2, item 13 gets 1, item 63 gets 0. The secondaryId tells the rods apart: 262, 263 and
    // 264 become 0, 1 and 2.
    auto row = table({{"name", name},
                      {"pocket", what.pocket},
                      {"fieldUse", what.use},
                      {"price", price},
                      {"description", labelOf(number).empty() ? what.pocket == "BERRY_POUCH" ? "Good in biscuits." : "It does what it says."
                                                              : labelOf(number)},
                      {"battleUsage", what.inBattle ? (what.use == "battle" ? 2 : 1) : 0},
                      {"registrability", int(key)},
                      {"importance", int(key)},
                      {"secondaryId", number >= 262 && number <= 264 ? number - 262 : 0}});
    // An item outside these ranges gets neither field, rather than two zeros.
    for (const Held& held : HELD)
      if (number >= held.first && number <= held.last) {
        row->set("holdEffect", held.effect + number - held.first);
        row->set("holdEffectParam", held.amount);
      }
    for (const ItemEffect& effect : ITEM_EFFECTS)
      if (effect.item == number)
        for (size_t i = 0; i < effect.size; ++i) row->child("effect").append(effect.bytes[i]);
    items_->set(number, row);
    constants_.add("items", "ITEM_" + std::string(id), number);
    return *row;
  }
  void add(const Later& item) {
    const ItemInfo* words = item.name.empty() ? wordsOf(item.id) : nullptr;
    add(item.number, item.id, words ? words->name : item.name, words ? words->price : item.price);
  }
  // The number must have been added before.
  void describe(int number, const std::string& words) { items_->get(number).table()->set("description", words); }
  Ref<Table> done() const { return table({{"count", items_->size()}, {"items", items_}}); }

 private:
  Constants& constants_;
  Ref<Table> items_ = table();
};

// The list of moves is built once, at the first call, as writeItems asks for 58 names. The number
// must be in that list, since the result of the search is used directly.
std::string_view nameOfMove(int number) {
  static const std::vector<MoveInfo> all = allMoves();
  return std::ranges::find(all, number, &MoveInfo::number)->name;
}

}  // namespace

void writeItems(Cartridge& cartridge, Constants& constants, bool dunmere) {
  ItemPack pack(constants);
  for (const Later& item : BOTH_LATER) pack.add(item);
  if (dunmere) {
    for (const Later& item : DUNMERE_LATER) pack.add(item);
    // The loop above has already added 253 and 254, so the empty texts are ignored and this only
    // reaches the rows.
    pack.add(253, {}, {}, 0).set("fieldUseName", "ItemUseOutOfBattle_WateringCan");
    pack.add(254, {}, {}, 0).set("fieldUseName", "ItemUseOutOfBattle_KivblockCase");
  } else {
    for (const Later& item : KESTMAR_LATER) pack.add(item);
  }
  // Leaves out items whose `third` is 0, and ids that have a constant by now, so that no id gets a
  // second number.
  for (const ItemInfo& item : itemInfo())
    if (item.third && constants.find("ITEM_" + std::string(item.id)).isNone()) pack.add(item.third, item.id, item.name, item.price);
  for (int i = 0; i < MACHINES; ++i) {
    bool hidden = i >= MACHINES - HIDDEN;
    // Index 49 becomes TM50 and index 50 becomes HM01.
    std::string name = *base::format(hidden ? "HM%02d" : "TM%02d", hidden ? i - (MACHINES - HIDDEN) + 1 : i + 1);
    // The ordinary machines take every fifth entry of moveInfo(), from index 3 for TM01 to 49 * 5
    // + 3 = 248 for TM50, so that list needs at least 249 entries.
    int move = hidden ? HIDDEN_MOVES[i - (MACHINES - HIDDEN)] : moveInfo()[size_t(i * 5 + 3)].number;
    pack.add((hidden ? FIRST_HIDDEN - (MACHINES - HIDDEN) : FIRST_MACHINE) + i, name, name, hidden ? 0 : 2000).set("move", move);
    pack.describe((hidden ? FIRST_HIDDEN - (MACHINES - HIDDEN) : FIRST_MACHINE) + i, "Teaches " + std::string(nameOfMove(move)) + ".");
  }
  cartridge.data(ROOT + "items/pack.tdat", pack.done());
}

}  // namespace practice::gen3
