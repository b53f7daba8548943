/*
 * Resolves whatever names an item into its number, its data and the kind of use it has. load hands
 * the pack to installPack, which builds the name index that normalize searches; toNumericId puts
 * the fixed host table behind it. info asks the pack's row first, then the host table, and at last
 * guesses from the spelling. The kind functions compare fixed numbers and names before they fall
 * back on info. Without a pack, numbers, machine names and the host table still resolve.
 */
#include "gen3/items/items_data.hpp"

#include <charconv>
#include <cmath>

#include "base/logger.hpp"
#include "gen3/session/dataset_cache.hpp"

namespace gen3 {
namespace {

// What other generations call items, where the pack has another name or none.
struct HostRow {
  std::string_view id, pocket, fieldUse;
  int item;
};
// Ids are compared exactly as written, in capitals with underscores, unlike names of the pack,
// which are looked up in upper case.
constexpr HostRow BY_HOST[] = {
    {"MASTER_BALL", "KIV_BALLS", "battle", 1}, {"ULTRA_BALL", "KIV_BALLS", "battle", 2},  {"GREAT_BALL", "KIV_BALLS", "battle", 3},
    {"KIV_BALL", "KIV_BALLS", "battle", 4},    {"POTION", "ITEMS", "heal", 13},           {"FULL_RESTORE", "ITEMS", "heal", 19},
    {"MAX_POTION", "ITEMS", "heal", 20},       {"HYPER_POTION", "ITEMS", "heal", 21},     {"SUPER_POTION", "ITEMS", "heal", 22},
    {"FRESH_WATER", "ITEMS", "heal", 26},      {"SODA_POP", "ITEMS", "heal", 27},         {"LEMONADE", "ITEMS", "heal", 28},
    {"ANTIDOTE", "ITEMS", "status", 14},       {"BURN_HEAL", "ITEMS", "status", 15},      {"ICE_HEAL", "ITEMS", "status", 16},
    {"AWAKENING", "ITEMS", "status", 17},      {"PARLYZ_HEAL", "ITEMS", "status", 18},    {"FULL_HEAL", "ITEMS", "status", 23},
    {"REVIVE", "ITEMS", "revive", 24},         {"MAX_REVIVE", "ITEMS", "revive", 25},     {"SUPER_REPEL", "ITEMS", "repel", 83},
    {"MAX_REPEL", "ITEMS", "repel", 84},       {"REPEL", "ITEMS", "repel", 86},           {"ESCAPE_ROPE", "ITEMS", "escape", 85},
    {"X_ATTACK", "ITEMS", "battle", 75},       {"X_DEFEND", "ITEMS", "battle", 76},       {"X_SPEED", "ITEMS", "battle", 77},
    {"X_ACCURACY", "ITEMS", "battle", 78},     {"X_SPECIAL", "ITEMS", "battle", 79},      {"KIV_DOLL", "ITEMS", "battle", 80},
    {"RARE_CANDY", "ITEMS", "level", 68},      {"SUN_STONE", "ITEMS", "evo", 93},         {"MOON_STONE", "ITEMS", "evo", 94},
    {"FIRE_STONE", "ITEMS", "evo", 95},        {"THUNDER_STONE", "ITEMS", "evo", 96},     {"WATER_STONE", "ITEMS", "evo", 97},
    {"LEAF_STONE", "ITEMS", "evo", 98},        {"NUGGET", "ITEMS", "none", 110},          {"METEORITE", "KEY_ITEMS", "key", 280},
    {"TRI_PASS", "KEY_ITEMS", "key", 367},     {"RAINBOW_PASS", "KEY_ITEMS", "key", 368}, {"ITEMFINDER", "KEY_ITEMS", "itemfinder", 261},
    {"TOWN_MAP", "KEY_ITEMS", "map", 361},     {"BICYCLE", "KEY_ITEMS", "bike", 360},     {"VS_SEEKER", "KEY_ITEMS", "vs_seeker", 362},
};

struct NamedNumber {
  std::string_view name;
  int number;
};
// Berries of generation 2, and the ones here that heal the same.
constexpr NamedNumber BERRY_ALIASES[] = {{"BERRY", 139},        {"GREAT_BERRY", 142},  {"GREATBERRY", 142},   {"MYSTERYBERRY", 138},
                                         {"MIRACLEBERRY", 141}, {"PSNCUREBERRY", 135}, {"PRZCUREBERRY", 133}, {"BURNT_BERRY", 136},
                                         {"ICE_BERRY", 137},    {"BITTER_BERRY", 140}, {"MINT_BERRY", 134}};
// 9999 stands for a full heal. healAmount searches this table for names and the next for numbers,
// so an item in both needs the same amount in both: POTION and 13 give 20.
constexpr NamedNumber HEALS[] = {{"POTION", 20},       {"FULL_RESTORE", 9999}, {"MAX_POTION", 9999}, {"HYPER_POTION", 200},
                                 {"SUPER_POTION", 50}, {"FRESH_WATER", 50},    {"SODA_POP", 60},     {"LEMONADE", 80}};
constexpr std::pair<int, int> HEALS_BY_NUMBER[] = {{13, 20}, {19, 9999}, {20, 9999}, {21, 200}, {22, 50}, {26, 50},
                                                   {27, 60}, {28, 80},   {29, 100},  {139, 10}, {142, 30}};

std::string upper(std::string_view text) {
  std::string up(text);
  for (char& c : up)
    if (c >= 'a' && c <= 'z') c = char(c - 'a' + 'A');
  return up;
}
std::string spaced(std::string_view text) {
  std::string words(text);
  std::ranges::replace(words, '_', ' ');
  return words;
}
const HostRow* hostRow(std::string_view id) {
  const auto row = std::ranges::find(BY_HOST, id, &HostRow::id);
  return row == std::end(BY_HOST) ? nullptr : row;
}
bool digit(char c) { return c >= '0' && c <= '9'; }

// "TM05" "TM_5": the number behind two letters; none: something else.
std::optional<int> machineIn(std::string_view text, std::string_view letters, bool anywhere) {
  // With anywhere false the letters must open the text and the number must end it: "TM05" gives 5,
  // "TM05X" nothing. With anywhere true the search goes on past hits without a number, and text
  // may follow the digits.
  for (size_t at = text.find(letters); at != text.npos; at = text.find(letters, at + 1)) {
    if (at && !anywhere) return {};
    size_t from = at + letters.size();
    if (from < text.size() && text[from] == '_') ++from;
    int number = 0;
    const auto [end, error] = std::from_chars(text.data() + from, text.data() + text.size(), number);
    // The digit test is needed besides from_chars, which would also accept a minus sign, as in
    // "TM-5". A number too large for an int sets error and is no match.
    if (from < text.size() && digit(text[from]) && error == std::errc() && (anywhere || end == text.data() + text.size())) return number;
  }
  return {};
}
bool looksLikeMachine(std::string_view up) { return up.size() > 2 && (up.starts_with("TM") || up.starts_with("HM")) && digit(up[2]); }

}  // namespace

// Clamps numbers of mods and files, so that they fit into an int.
static std::optional<double> within(double number) {
  constexpr double MOST = std::numeric_limits<int>::max();
  // NaN passes through clamp unchanged, and converting it to int is undefined, so it becomes no
  // number. Infinity is clamped like other large values.
  return std::isnan(number) ? std::nullopt : std::optional(std::clamp(number, -MOST, MOST));
}

std::optional<double> ItemsData::asNumber(const Value& value) {
  if (value.isNumber()) return within(value.number());
  if (!value.isText()) return {};
  double number = 0;
  const std::string_view text = value.text();
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  // The whole text must be the number: "12" gives 12, "12a" nothing. Texts such as "inf" parse,
  // but are rejected here. Fractions survive, and callers cut them off when they convert to int.
  return error == std::errc() && end == text.data() + text.size() && std::isfinite(number) ? within(number) : std::nullopt;
}

const Profile::Bag::Pocket* ItemsData::pocket(std::string_view name) const {
  for (const Profile::Bag::Pocket& pocket : model().pockets)
    if (pocket.name == name) return &pocket;
  return nullptr;
}

// --- the pack

Result<> ItemsData::load(DatasetCache& cache) {
  const auto pack = cache.loadDataTable(cache.paths.CACHE_ROOT + "/items/pack.tdat");
  if (!pack) return fail("items/pack.tdat is not in the cache");
  // Both checks come before installPack, so a failed load leaves the present pack and its names in
  // place.
  if (!pack->get("items").isTable()) return fail("items/pack.tdat did not load: it lists no items");
  installPack(pack);
  Logger::info("[game3/items] pack ready (%s)", toText(pack->get("count")));
  return {};
}

void ItemsData::installPack(const Value& pack) {
  items_ = Ref<Table>(pack["items"].table());
  // This also drops names given through addAlias, so those must be added after the pack is
  // installed. A pack without a table of items leaves the index empty, even of the berry aliases.
  byName_.clear();
  if (!items_) return;
  for (const auto& [id, row] : *items_) {
    if (!id.isNumber() || !row["name"].isText()) continue;
    const std::string name = upper(row["name"].text());
    std::string joined, bare;
    for (char c : name) {
      // A run of spaces becomes one underscore. "ICE HEAL" is thus found as "ICE HEAL", "ICE_HEAL"
      // and "ICEHEAL"; the last form also drops punctuation.
      if (c != ' ')
        joined += c;
      else if (!joined.ends_with('_'))
        joined += '_';
      if (digit(c) || (c >= 'A' && c <= 'Z')) bare += c;
    }
    for (const std::string& key : {name, joined, bare}) byName_[key] = id.whole();
  }
  // Written last and by assignment, so these win over a pack name that is spelled the same, while
  // addAlias gives way to names already known.
  for (const NamedNumber& alias : BERRY_ALIASES) byName_[std::string(alias.name)] = alias.number;
}

// --- what an item is called

std::optional<int> ItemsData::normalize(const Value& item) const {
  if (item.isNone()) return {};
  // A number is returned whether or not the pack has a row for it; info finds that out.
  if (auto number = asNumber(item)) return int(*number);
  const std::string_view text = item.text();
  if (text.starts_with("KESTMAR_"))
    if (auto number = asNumber(text.substr(8)); number && digit(text[8])) return int(*number);
  const std::string up = upper(text);
  // TM05 becomes 289 - 1 + 5 = 293, and HM08 becomes 346. Numbers out of range, such as TM51, are
  // not machines here and are looked up as names.
  if (auto machine = machineIn(up, "TM", false); machine && *machine >= 1 && *machine <= 50) return FIRST_TM - 1 + *machine;
  if (auto machine = machineIn(up, "HM", false); machine && *machine >= 1 && *machine <= 8) return FIRST_HM - 1 + *machine;
  const auto named = byName_.find(up);
  return named == byName_.end() ? std::nullopt : std::optional(named->second);
}

std::optional<int> ItemsData::toNumericId(const Value& item) const {
  if (auto number = normalize(item)) return number;
  // The host table comes second, so a name that the pack knows keeps the pack's number.
  const HostRow* row = hostRow(item.text());
  return row ? std::optional(row->item) : std::nullopt;
}

std::string ItemsData::bagKey(const Value& item) const {
  const auto number = toNumericId(item);
  return number ? std::to_string(*number) : toText(item);
}

// What a mod added has no number.
Value ItemsData::rowOf(const Value& item, std::optional<int> number) const {
  return !items_ ? Value() : number ? items_->get(*number) : items_->get(item);
}

std::optional<ItemInfo> ItemsData::info(const Value& item) const {
  if (item.isNone()) return {};
  const auto number = normalize(item);
  if (const Value row = rowOf(item, number); row.isTable()) {
    auto value = [&](const char* field) { return row[field].whole(); };
    // A row that a mod added by name has no number and gets id 0.
    ItemInfo info{.id = number.value_or(0),
                  .name = std::string(row["name"].text()),
                  .fieldUse = std::string(row["fieldUse"].text("none")),
                  .row = row};
    // The view refers to the edition's own pocket name where there is one, and otherwise to the
    // text in the row.
    const Profile::Bag::Pocket* own = pocket(row["pocket"].text());
    info.pocket = own ? own->name : row["pocket"].text("ITEMS");
    info.price = value("price");
    info.holdEffect = value("holdEffect");
    info.holdEffectParam = value("holdEffectParam");
    info.battleUsage = value("battleUsage");
    info.importance = value("importance");
    info.registrability = value("registrability");
    info.secondaryId = value("secondaryId");
    return info;
  }
  const std::string_view text = item.text();
  if (const HostRow* row = hostRow(text)) {
    // Reached when the given name led to no row. The pack may still lend its own name for the item
    // by number, but row stays empty and price and the other numbers stay 0.
    const Value own = items_ ? items_->get(row->item)["name"] : Value();
    return ItemInfo{.id = row->item,
                    .name = own.isText() ? std::string(own.text()) : spaced(text),
                    .pocket = row->pocket,
                    .fieldUse = std::string(row->fieldUse)};
  }
  // A number without a row is an unknown item, and there is no spelling to guess from. Other texts
  // get an info even if nothing matches, in the pocket ITEMS.
  if (number) return {};
  const std::string up = upper(text);
  if (up.find("BERRY") != up.npos) return ItemInfo{.name = spaced(text), .pocket = "BERRY_POUCH", .fieldUse = "heal"};
  // looksLikeMachine wants a digit right behind the letters, so "TM_5" needs the tests for the
  // prefix.
  if (looksLikeMachine(up) || up.starts_with("TM_") || up.starts_with("HM_"))
    return ItemInfo{.name = spaced(text), .pocket = "TM_CASE", .fieldUse = "tm"};
  return ItemInfo{.name = spaced(text)};
}

std::string_view ItemsData::pocketOf(const Value& item) const {
  if (item.isNumber() && items_) {  // fast path: this is asked for every slot, all the time
    // Gives what info would for a row of the pack, without building its strings. A number without
    // a row falls to "ITEMS".
    const std::string_view name = items_->get(item)["pocket"].text("ITEMS");
    const Profile::Bag::Pocket* own = pocket(name);
    return own ? own->name : name;
  }
  const auto known = info(item);
  return known ? known->pocket : "ITEMS";
}

std::string ItemsData::displayName(const Value& item) const {
  const auto known = info(item);
  return known && !known->name.empty() ? known->name : toText(item);
}

std::string ItemsData::description(const Value& item) const {
  const auto known = info(item);
  const std::string_view stored = known ? known->row["description"].text() : std::string_view();
  std::string text;
  for (size_t i = 0; i < stored.size(); ++i) {
    // The pack stores breaks as two characters, a backslash with n or p. Both become one newline,
    // and adding breaks to i skips the second character. A backslash before something else is
    // kept.
    const bool breaks = stored[i] == '\\' && i + 1 < stored.size() && (stored[i + 1] == 'n' || stored[i + 1] == 'p');
    text += breaks ? '\n' : stored[i];
    i += breaks;
  }
  return text;
}

// --- of what kind it is

static bool within(std::optional<int> item, int first, int last) { return item && *item >= first && *item <= last; }

bool ItemsData::isTm(const Value& item) const {
  const auto number = normalize(item);
  // One range covers both kinds, because the first HM, 339, follows the last TM, 338. A name
  // without a number is judged by its spelling, so "TM99" counts unless the index knows it.
  return number ? within(number, FIRST_TM, LAST_HM) : looksLikeMachine(upper(item.text()));
}
bool ItemsData::isHm(const Value& item) const { return within(normalize(item), FIRST_HM, LAST_HM); }
bool ItemsData::isEvolutionStone(const Value& item) const {
  const auto number = normalize(item);
  return number ? within(number, 93, 98) : upper(item.text()).find("STONE") != std::string::npos;
}
std::optional<int> ItemsData::berryNumber(const Value& item) const {
  const auto number = toNumericId(item);
  return within(number, FIRST_BERRY, LAST_BERRY) ? std::optional(*number - FIRST_BERRY + 1) : std::nullopt;
}
std::optional<int> ItemsData::tmNumber(const Value& item) const {
  const auto number = toNumericId(item);
  // 289 gives 1 and 338 gives 50; hidden machines count from 1 again, so 4 may mean either kind
  // and isHm must tell them apart.
  if (within(number, FIRST_TM, LAST_TM)) return *number - FIRST_TM + 1;
  if (within(number, FIRST_HM, LAST_HM)) return *number - FIRST_HM + 1;
  const std::string up = upper(item.text());
  const auto machine = machineIn(up, "TM", true);
  return machine ? machine : machineIn(up, "HM", true);
}

std::string ItemsData::medicineKind(const Value& item) const {
  const auto number = toNumericId(item);
  const std::string_view text = item.text();
  auto among = [&](std::initializer_list<int> ids, std::initializer_list<std::string_view> names) {
    return (number && std::ranges::find(ids, *number) != ids.end()) || std::ranges::find(names, text) != names.end();
  };
  // The fixed lists come before the pack's fieldUse and win over it. Names are compared as
  // written, though a name that resolves to a listed number matches in other spellings too.
  if (among({19}, {"FULL_RESTORE"})) return "full_restore";
  if (among({24, 25, 45}, {"REVIVE", "MAX_REVIVE", "SACRED_ASH"})) return "revive";
  if (among({14, 15, 16, 17, 18, 23, 32, 133, 134, 135, 136, 137},
            {"ANTIDOTE", "FULL_HEAL", "BURN_HEAL", "ICE_HEAL", "AWAKENING", "PARLYZ_HEAL"}))
    return "status";
  const auto known = info(item);
  return known ? known->fieldUse : "none";
}

std::string ItemsData::fieldUseKind(const Value& item) const {
  const auto number = toNumericId(item);
  const std::string up = upper(item.text());
  auto has = [&](std::string_view part) { return up.find(part) != std::string::npos; };
  auto among = [&](std::initializer_list<int> ids) { return number && std::ranges::find(ids, *number) != ids.end(); };
  auto named = [&](std::initializer_list<std::string_view> names) { return std::ranges::find(names, up) != names.end(); };

  // The order decides: a mod's effect replaces the built-in use of an item, and the tests by
  // number or name come before the pack's fieldUse.
  if (rowOf(item, number)["modEffect"].truthy()) return "mod";
  if (among({68}) || named({"RARE_CANDY"})) return "level";
  if (within(number, 93, 98) || has("STONE")) return "evo";
  if (among({63, 64, 65, 66, 67, 70}) || named({"HP_UP", "PROTEIN", "IRON", "CARBOS", "CALCIUM", "ZINC"})) return "vitamin";
  if (within(number, FIRST_TM, LAST_HM) || looksLikeMachine(up) || has("TM_") || has("HM_")) return "tm";
  if (among({85}) || named({"ESCAPE_ROPE"})) return "escape";
  if (among({83, 84, 86}) || has("REPEL")) return "repel";
  if (among({260}) || named({"COIN_CASE"})) return "coin_case";
  if (among({372}) || named({"POWDER_JAR"})) return "powder_jar";
  if (among({259, 272, 360}) || has("BIKE") || has("BICYCLE")) return "bike";
  if (among({361}) || named({"TOWN_MAP"})) return "map";
  if (among({261}) || named({"ITEMFINDER"})) return "itemfinder";
  if (among({362}) || named({"VS_SEEKER"})) return "vs_seeker";
  const auto known = info(item);
  if (!known) return "none";
  if (known->fieldUse == "heal" || known->fieldUse == "status" || known->fieldUse == "revive") {
    const std::string kind = medicineKind(item);
    // Callers get no separate kind for a full restore: FULL_RESTORE is "full_restore" to
    // medicineKind but "heal" here.
    return kind == "full_restore" ? "heal" : kind;
  }
  if (known->fieldUse != "level" && known->fieldUse != "evo" && known->pocket == "TM_CASE") return "tm";
  return known->fieldUse;
}

std::optional<int> ItemsData::healAmount(const Value& item) {
  // Being static, this knows neither pack nor aliases: 139 gives 10, but the name "BERRY" gives
  // nothing unless it is resolved first.
  if (auto number = asNumber(item)) {
    for (auto [id, amount] : HEALS_BY_NUMBER)
      if (id == int(*number)) return amount;
    return {};
  }
  for (const NamedNumber& row : HEALS)
    if (row.name == item.text()) return row.number;
  return {};
}

std::optional<int> ItemsData::repelSteps(const Value& item) {
  const auto number = asNumber(item);
  // Once the item reads as a number, names are not compared; "86" and 86 both give 100 steps.
  auto is = [&](int id, std::string_view name) { return number ? int(*number) == id : item.text() == name; };
  if (is(86, "REPEL")) return 100;
  if (is(83, "SUPER_REPEL")) return 200;
  if (is(84, "MAX_REPEL")) return 250;
  return {};
}

}  // namespace gen3
