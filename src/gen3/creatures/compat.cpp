/*
 * Translates records between the numbers in the rules' tables and the names that mods read, and
 * writes single changed fields back. The table `FIELDS` decides by a field's name alone what kind
 * of number it holds; `named` and `numbered` walk a record recursively and consult it for each
 * key. The views first collect raw numbers in a plain table and then pass it through `named`.
 * `setMove` and `setSpecies` go the other way: names become numbers before anything is stored. The
 * only lasting state is in the tables behind `game_.kivvet`, so a change by a setter shows in the
 * next view.
 */
#include "gen3/creatures/compat.hpp"

#include "gen3/creatures/growth.hpp"

namespace gen3 {
namespace {

constexpr std::string_view TYPES[] = {"NORMAL",  "FIGHTING", "FLYING", "POISON", "GROUND",   "ROCK",         "BUG", "GHOST",  "STEEL",
                                      "MYSTERY", "FIRE",     "WATER",  "GRASS",  "ELECTRIC", "PSYCHIC_TYPE", "ICE", "DRAGON", "DARK"};
constexpr std::string_view CURVES[] = {"GROWTH_MEDIUM_FAST", "GROWTH_ERRATIC", "GROWTH_FLUCTUATING",
                                       "GROWTH_MEDIUM_SLOW", "GROWTH_FAST",    "GROWTH_SLOW"};
constexpr int DEPTH = 32;

// Here 0 is a valid place, "NORMAL" among the types, unlike in `constant`, where 0 has no name.
Value at(std::span<const std::string_view> names, int number) {
  return number >= 0 && size_t(number) < names.size() ? Value(names[size_t(number)]) : Value();
}
// A number passes through without a range check; only a text is looked up.
std::optional<int> in(std::span<const std::string_view> names, const Value& ref) {
  if (ref.isNumber()) return ref.whole();
  const auto found = std::ranges::find(names, ref.text());
  return found == names.end() ? std::nullopt : std::optional(int(found - names.begin()));
}

// Cuts the prefix off, so "ITEM_POTION" becomes "POTION". Zero, negative and unknown numbers give
// no value, and so does a name that is nothing but the prefix.
Value constant(const Game& game, std::string_view kind, std::string_view prefix, int number) {
  const std::string_view name = number > 0 ? game.constantSet().name(kind, number, prefix) : std::string_view();
  return name.size() > prefix.size() ? Value(name.substr(prefix.size())) : Value();
}
// The reverse of `constant`: the prefix is put back before the lookup. A number is returned as it
// is, even if no constant has it.
std::optional<int> constantId(const Game& game, std::string_view kind, std::string_view prefix, const Value& ref) {
  if (ref.isNumber()) return ref.whole();
  const auto id = game.constantSet().id(kind, std::string(prefix) + std::string(ref.text()));
  return id ? std::optional(int(*id)) : std::nullopt;
}

// Fields of records that hold numbers of species, moves, items …, and how they are converted.
struct Names {
  // The word for this kind of number in the error text of `numbered`.
  std::string_view what;
  // Returns no value for a number without a name; `named` then keeps the number.
  Value (*name)(const Gen3Compat& names, const Game& game, int number);
  std::optional<int> (*id)(const Gen3Compat& names, const Game& game, const Value& ref);
};
// Lambdas without captures convert to plain function pointers, which lets these rows be constants.
// The instance and the game are therefore passed in as arguments.
constexpr Names SPECIES{"creature", [](const Gen3Compat& c, const Game&, int n) { return c.speciesName(n); },
                        [](const Gen3Compat& c, const Game&, const Value& ref) { return c.speciesId(ref); }};
constexpr Names MOVE{"move", [](const Gen3Compat& c, const Game&, int n) { return c.moveName(n); },
                     [](const Gen3Compat& c, const Game&, const Value& ref) { return c.moveId(ref); }};
constexpr Names ITEM{"item", [](const Gen3Compat& c, const Game&, int n) { return c.itemName(n); },
                     [](const Gen3Compat& c, const Game&, const Value& ref) { return c.itemId(ref); }};
constexpr Names TYPE{"type", [](const Gen3Compat&, const Game&, int n) { return at(TYPES, n); },
                     [](const Gen3Compat&, const Game&, const Value& ref) { return in(TYPES, ref); }};
constexpr Names CURVE{"growth rate", [](const Gen3Compat&, const Game&, int n) { return at(CURVES, n); },
                      [](const Gen3Compat&, const Game&, const Value& ref) { return in(CURVES, ref); }};
constexpr Names ABILITY{
    "ability", [](const Gen3Compat&, const Game& game, int n) { return constant(game, "abilities", "ABILITY_", n); },
    [](const Gen3Compat&, const Game& game, const Value& ref) { return constantId(game, "abilities", "ABILITY_", ref); }};

struct SecondNames {
  std::string_view field;
  const Names* names;
};
// The match is exact and holds at any depth of a record. A row added here changes what `named`
// gives out and also what `numbered` and both setters accept.
constexpr SecondNames FIELDS[] = {{"species", &SPECIES}, {"move", &MOVE},        {"moves", &MOVE},    {"eggMoves", &MOVE},
                                  {"item", &ITEM},       {"items", &ITEM},       {"heldItem", &ITEM}, {"itemCommon", &ITEM},
                                  {"itemRare", &ITEM},   {"type", &TYPE},        {"types", &TYPE},    {"growthRate", &CURVE},
                                  {"ability", &ABILITY}, {"abilities", &ABILITY}};

// Keys that are places in a list are numbers, not texts, and so never have a row.
const Names* aliasesOf(const Value& field) {
  const auto row = std::ranges::find(FIELDS, field.text(), &SecondNames::field);
  return field.isText() && row != std::end(FIELDS) ? row->names : nullptr;
}

// First the key in the rules' tables, then the name in `baseStats` of a view.
constexpr std::pair<std::string_view, std::string_view> STATS[] = {{"hp", "hp"},     {"atk", "attack"},        {"def", "defense"},
                                                                   {"spe", "speed"}, {"spa", "specialAttack"}, {"spd", "specialDefense"}};

// A value must have the same type as the one that it replaces.
void put(Table& row, std::string_view field, const Value& value) {
  const Value& before = row.get(field);
  // NaN, infinity and a missing value are refused, so a field cannot be removed this way.
  const bool fits = value.isNumber() ? std::isfinite(value.number()) : !value.isNone();
  // A field that has no value yet accepts any kind of value.
  if (!fits || (!before.isNone() && before.kind() != value.kind()))
    throw std::runtime_error(std::string(field) + " must be a " + std::string(kindName(before.isNone() ? Value::Number : before.kind())));
  constexpr double MOST = 9999;  // limits values, since the rules multiply them
  // The limit applies where a number is replaced: 20000 is stored as 9999.
  row.set(field, before.isNumber() ? Value(std::clamp(value.number(), -MOST, MOST)) : value);
}

// For these two methods the parameter of an evolution is an item's number; `evolutionView` gives
// out any other parameter as a level.
bool byItem(int method) { return method == 6 || method == 7; }

}  // namespace

// --- names

Value Gen3Compat::speciesName(int species) const {
  // Asks for the display name only to learn whether the species exists; the result is its key.
  const bool known = game_.kivvet && species > 0 && game_.kivvet->name(species);
  return known ? Value(game_.kivvet->keyName(species)) : Value();
}
Value Gen3Compat::moveName(int move) const {
  return game_.kivvet && move > 0 && game_.kivvet->moveName(move) ? Value(game_.kivvet->moveKey(move)) : Value();
}
Value Gen3Compat::itemName(int item) const { return constant(game_, "items", "ITEM_", item); }

std::optional<int> Gen3Compat::speciesId(const Value& ref) const {
  if (!game_.kivvet) return {};
  const auto id = ref.isNumber() ? std::optional(ref.whole()) : game_.kivvet->speciesFromName(ref.text());
  // A number is checked as well, so a species that this edition lacks gives nothing. `itemId` and
  // `typeId` do not check numbers.
  return id && game_.kivvet->name(*id) ? id : std::nullopt;
}
std::optional<int> Gen3Compat::moveId(const Value& ref) const {
  if (!game_.kivvet) return {};
  const auto id = ref.isNumber() ? std::optional(ref.whole()) : game_.kivvet->moveNumber(ref.text());
  return id && game_.kivvet->moveName(*id) ? id : std::nullopt;
}
std::optional<int> Gen3Compat::typeId(const Value& ref) { return in(TYPES, ref); }
Value Gen3Compat::typeName(int type) { return at(TYPES, type); }
std::optional<int> Gen3Compat::itemId(const Value& ref) const { return constantId(game_, "items", "ITEM_", ref); }

// --- records in general

Value Gen3Compat::named(const Value& record, int depth) const {
  const Table* from = record.table();
  // The limit ends the recursion for a table that contains itself. What lies deeper is returned as
  // it is, shared with the original instead of copied.
  if (!from || depth > DEPTH) return record;
  auto made = table();
  for (const auto& [key, value] : *from) {
    const Names* names = aliasesOf(key);
    // A number without a name falls through to `named`, which returns it unchanged. In `moves`, an
    // empty slot therefore stays 0 between the names.
    auto word = [&](const Value& number) {
      const Value name = names && number.isNumber() ? names->name(*this, game_, number.whole()) : Value();
      return name.isNone() ? named(number, depth + 1) : name;
    };
    // The entries of such a list have places as keys, so they are converted by the name of the
    // field that holds the list. An entry that is itself a table is walked by its own keys, like
    // the rows of a learnset with their `move`.
    if (const Table* list = value.table(); names && list) {
      auto words = table();
      for (const auto& [place, entry] : *list) words->set(place, word(entry));
      made->set(key, words);
    } else {
      made->set(key, word(value));
    }
  }
  return made;
}

Value Gen3Compat::numbered(const Value& record, int depth) const {
  const Table* from = record.table();
  if (!from) return record;
  // Unlike `named` this throws, since returning the rest unconverted could put names into the
  // rules' tables.
  if (depth > DEPTH) throw std::runtime_error("it is nested too deeply");
  auto made = table();
  for (const auto& [key, value] : *from) {
    const Names* names = aliasesOf(key);
    auto number = [&](const Value& word) -> Value {
      // Numbers are accepted without a lookup, so records may mix names and numbers.
      if (!names || !word.isText()) return numbered(word, depth + 1);
      if (const auto id = names->id(*this, game_, word)) return *id;
      throw std::runtime_error("there is no " + std::string(names->what) + " '" + std::string(word.text()) + "' here");
    };
    if (const Table* list = value.table(); names && list) {
      auto numbers = table();
      for (const auto& [place, entry] : *list) numbers->set(place, number(entry));
      made->set(key, numbers);
    } else {
      made->set(key, number(value));
    }
  }
  return made;
}

// Members keep their places, so gaps in a party survive. A record is turned into a table first,
// because `named` walks only tables and would return the record itself. A party that is no table
// gives an empty list.
Ref<Table> Gen3Compat::partyNames(const Value& party) const {
  auto made = list();
  if (const Table* members = party.table())
    for (const auto& [place, member] : *members) made->set(place, named(member.object() ? Value(member.object()->toTable()) : member));
  return made;
}

// --- moves

Ref<Table> Gen3Compat::moveView(const Value& move) const {
  const auto id = moveId(move);
  if (!id) return nullptr;
  Ref<Table> view(named(game_.kivvet->battleMove(*id)).table());
  // A move may have a name but no battle data; its view then holds just the three fields below.
  if (!view) view = table();
  view->set("id", moveName(*id));
  view->set("num", *id);
  view->set("name", game_.kivvet->moveName(*id).value_or(""));
  return view;
}

// Expects a number that the caller has already resolved, for example with `moveId`.
void Gen3Compat::setMove(int move, std::string_view field, const Value& value) const {
  const SpeciesTables& tables = game_.kivvet->tables;
  // These two identify the row and come from the view itself. They are ignored without an error,
  // so that a whole view can be written back field by field.
  if (field == "id" || field == "num") return;
  if (field == "name") {
    if (!value.isText()) throw std::runtime_error("name must be a text");
    tables.moveNames->set(move, value);
    return;
  }
  // A move without battle data gets an empty row, which the fields then fill.
  if (!tables.battleMoves->get(move).isTable()) tables.battleMoves->set(move, table());
  Table& row = *tables.battleMoves->get(move).table();
  if (field == "effect" && value.isText()) {  // an effect that a mod defines
    // The text goes into a field of its own and `effect` becomes 0, because `put` would refuse a
    // text where a number stands.
    row.set("_modEffectId", value);
    row.set("effect", 0);
    return;
  }
  // `numbered` finds the kind of number by the field's name, so the value is wrapped in a table
  // with that one field: `type` "FIRE" becomes 10, its place in `TYPES`.
  put(row, field, numbered(table({{field, value}}))[field]);
}

// --- creatures

Value Gen3Compat::evolutionView(const Value& row) const {
  // Rows come in two forms: with named fields, or as a plain list of method, parameter and target.
  // A named field wins.
  auto field = [&](const char* name, int place) { return row[name].isNone() ? row[place] : row[name]; };
  const Value method = field("method", 1), param = field("param", 2);
  const int number = method.whole();
  // A method outside the table, such as a mod's own text, is given out unchanged.
  const bool known = method.isNumber() && number > 0 && size_t(number) < std::size(Growth::EVOLUTION_METHODS);
  // The key chosen for the parameter decides its conversion: under `item` it becomes a name in
  // `named`, under `level` it stays a number.
  return named(table({{"method", known ? Value(Growth::EVOLUTION_METHODS[number]) : method},
                      {byItem(number) ? "item" : "level", param},
                      {"species", field("target", 3)}}));
}

// Unknown fields stay in the row: a mod's own evolution method may read them.
Ref<Table> Gen3Compat::evolutionRow(const Value& view) const {
  if (!view.isTable()) throw std::runtime_error("an evolution must be a table");
  // Works on a copy, so the caller's table keeps its own fields.
  Ref<Table> row(deepCopy(view).table());
  const auto target = speciesId(view["species"]);
  if (!target) throw std::runtime_error("there is no creature '" + toText(view["species"]) + "' to become");
  const Value method = view["method"], item = view["item"];
  const auto known = std::ranges::find(Growth::EVOLUTION_METHODS, method.text());
  // A known method name is stored as its place in the table; any other method stays as it was
  // written.
  if (method.isText() && known != std::end(Growth::EVOLUTION_METHODS)) row->set("method", int(known - Growth::EVOLUTION_METHODS));
  const auto used = item.isNone() ? std::nullopt : itemId(item);
  if (!item.isNone() && !used) throw std::runtime_error("there is no item '" + toText(item) + "' here");
  // An item wins over a level, and a level over a `param` that the view already has.
  row->set("param", used ? *used : view["level"].whole(view["param"].whole()));
  row->set("target", *target);
  return row;
}

Ref<Table> Gen3Compat::speciesView(const Value& species) const {
  const auto id = speciesId(species);
  if (!id) return nullptr;
  const Kivvet& kivvet = *game_.kivvet;
  // Raw numbers are gathered here first, so that one call of `named` converts types, abilities,
  // egg moves and growth rate together.
  auto whole = table();
  // `expYield` is given out as `baseExp`; `setSpecies` maps it back.
  if (const Table* meta = kivvet.speciesMeta(*id).table())
    for (const auto& [key, value] : *meta) whole->set(key == "expYield" ? Value("baseExp") : key, value);
  const auto [first, second] = kivvet.types(*id);
  // The tables hold two types even for a creature with one, as the same number twice. The view
  // lists it once, and `setSpecies` doubles it again. A second ability of 0 is left out likewise.
  whole->set("types", first == second ? list({first}) : list({first, second}));
  const auto [one, other] = kivvet.abilities(*id);
  whole->set("abilities", other ? list({one, other}) : list({one}));
  whole->set("eggMoves", kivvet.eggMoves(*id));

  Ref<Table> view(named(whole).table());
  view->set("id", speciesName(*id));
  view->set("num", *id);
  view->set("name", kivvet.name(*id).value_or(""));
  auto stats = table();
  for (const auto& [own, name] : STATS) stats->set(name, kivvet.stats(*id)[own].whole());
  view->set("baseStats", stats);
  view->set("learnset", named(kivvet.learnset(*id)));
  auto changes = list();
  if (const Table* rows = kivvet.evolutions(*id).table())
    for (const auto& [place, row] : *rows) changes->append(evolutionView(row));
  view->set("evolutions", changes);
  return view;
}

void Gen3Compat::setSpecies(int species, std::string_view field, const Value& value) const {
  const SpeciesTables& tables = game_.kivvet->tables;
  if (field == "id" || field == "num") return;
  if (field == "name") {
    if (!value.isText()) throw std::runtime_error("name must be a text");
    tables.names->set(species, value);
    return;
  }
  static constexpr std::string_view LISTS[] = {"types", "abilities", "eggMoves", "learnset", "evolutions", "baseStats"};
  const Table* rows = value.table();
  // The branches below use `rows` without another check and depend on this one.
  if (!rows && std::ranges::find(LISTS, field) != std::end(LISTS)) throw std::runtime_error(std::string(field) + " must be a table");
  if (field == "baseStats") {
    auto stats = table();
    for (const auto& [own, name] : STATS) {
      // All six stats are required, since the new table replaces the old one as a whole. Each is
      // limited to 1 to 255, so 0 becomes 1 and 300 becomes 255.
      if (!rows->get(name).isNumber()) throw std::runtime_error("baseStats." + std::string(name) + " must be a number");
      stats->set(own, std::clamp(rows->get(name).whole(), 1, 255));
    }
    tables.stats->set(species, stats);
    return;
  }
  if (field == "evolutions") {
    // The list is complete before it is stored: if one row throws, the old evolutions remain.
    auto made = list();
    for (const auto& [place, row] : *rows) made->append(evolutionRow(row));
    tables.evolutions->set(species, made);
    return;
  }
  const Value numbers = numbered(table({{field, value}}))[field];
  if (field == "learnset") {
    tables.learnsets->set(species, numbers);
    return;
  }
  if (field == "eggMoves") {
    tables.eggMoves->set(species, numbers);
    return;
  }
  if (field == "types" || field == "abilities") {
    const bool types = field == "types";
    const int first = numbers[1].whole();
    (types ? tables.types : tables.abilities)->set(species, list({first, numbers[2].whole(types ? first : 0)}));
    return;
  }
  if (!tables.meta->get(species).isTable()) tables.meta->set(species, table());
  // Every other field belongs to the species' general data, where `put` compares its type with the
  // old value.
  put(*tables.meta->get(species).table(), field == "baseExp" ? "expYield" : field, numbers);
}

// --- the session

Ref<Table> Gen3Compat::saveView(const Gen3Session& session) const {
  Ref<Table> view = session.toTable();
  view->set("party", partyNames(Value(session.party)));
  auto inventory = table();
  const Value pockets = session.bag ? session.bag->get("pockets") : Value();
  if (pockets.isTable())
    for (const auto& [pocket, slots] : *pockets.table())
      if (slots.isTable())
        for (const auto& [place, slot] : *slots.table()) {
          // A slot may hold a number or already a name. A number without a name leaves the slot
          // out.
          const Value name = slot["id"].isNumber() ? itemName(slot["id"].whole()) : slot["id"];
          // Adds up slots with the same item across all pockets: 5 in one and 3 in another give 8.
          if (name.isText()) inventory->set(name, inventory->get(name).whole() + slot["qty"].whole());
        }
  view->set("inventory", inventory);
  return view;
}

}  // namespace gen3
