/*
 * Gives mods a view of the edition's tables and writes their changes back into the tables that the
 * rules read. `publish` comes first: it stores the numbered tables under `gen3...` keys, offers
 * functions on the game and, if there are mod files, builds tables keyed by name. It also puts two
 * callbacks into the links, one that finds services and one that passes a registry's change to
 * `changed`. There a list picks the handler, which checks the id, reads the record back from the
 * game's data by name and writes it into the numbered table where there is one. Handlers throw on
 * bad input, and `guard` turns that into a failed `Result`.
 */
#include "gen3/game/mods.hpp"

#include "base/guard.hpp"
#include "gen3/audio/audio.hpp"
#include "gen3/battle/types.hpp"
#include "gen3/creatures/trainers.hpp"
#include "gen3/items/evolution.hpp"
#include "gen3/items/items_data.hpp"
#include "gen3/scripts/space.hpp"
#include "gen3/session/field_port.hpp"
#include "host/host.hpp"
#include "owner/mod_links.hpp"

namespace gen3 {

// `changeSound` gives the audio a raw pointer to `sounds_`. It is withdrawn in the body because
// members are destroyed after the body has run, so the audio must still exist, or `game_.audio` be
// null, at this point.
ModTables::~ModTables() {
  if (game_.audio) game_.audio->setMods(nullptr);
}

// Publishes the tables that the rules use, by the cartridge's numbers: changes take effect at once.
void ModTables::publish(mods::ModLinks& links) {
  // `kivvet`, `itemsData`, `trainers` and `space` are used without a check, so the owner must have
  // created them before it calls `publish`.
  const SpeciesTables& own = game_.kivvet->tables;
  Table& data = *game_.data;
  data.set("gen3Kivvet", table({{"names", own.names},
                                {"types", own.types},
                                {"stats", own.stats},
                                {"meta", own.meta},
                                {"abilities", own.abilities},
                                {"moveNames", own.moveNames},
                                {"learnsets", own.learnsets},
                                {"evolutions", own.evolutions},
                                {"eggMoves", own.eggMoves},
                                {"machines", own.machines},
                                {"dex", own.dex}}));
  data.set("gen3Moves", own.battleMoves);
  data.set("gen3Items", game_.itemsData->items());
  // Wraps the existing pack in a reference instead of building a new table, so mods and the
  // trainers' code see the same rows.
  data.set("gen3Trainers", Ref<Table>(&game_.trainers->pack()));
  // The next two lines dereference `bundle`, so it has to be there first.
  game_.space->ensureBundle();
  data.set("gen3Text", Ref<Table>(&game_.space->bundle->child("text")));
  data.set("gen3Scripts", Ref<Table>(&game_.space->bundle->child("scripts")));
  // The same table that `changeText` writes to.
  data.set("gen3RomText", game_.texts.overrides);

  publishGame();
  // Comes after the tables above because `publishNames` reads `gen3Text` from the data. With an
  // empty `mods` folder the work of building the named tables is spared.
  if (links.files && !links.files->list("mods").empty()) publishNames();
  // Both callbacks keep `this`, so whoever holds the links must be gone before this object is.
  // `Owner::reset` drops the loader first for that reason.
  links.builtIns = [this](mods::Registries& registries, Table&) {
    registries.changed = [this](std::string_view registry, const std::string& id, const Value& fields) {
      return changed(registry, id, fields);
    };
  };
  // An unknown name gives an empty value. `Owner::loadMods` wraps this function and answers
  // `battle` before asking here.
  links.findService = [this](std::string_view name, const std::string& mod) -> Value {
    if (name == "chip") return ::owner::chipTools();
    if (name == "world") return modWorld(game_, mod);
    return {};
  };
}

// Functions that mods can call on the game's record.
void ModTables::publishGame() {
  // Wraps a plain function so that a mod can call it. The weak reference lets a mod keep the
  // function without keeping the game alive; once the game is gone, a call returns no results.
  auto offer = [&](std::string_view name, Value (*body)(Game & game)) {
    game_.set(name, function([running = Weak<Game>(&game_), body](Args) {
                Game* game = running.get();
                return game ? Results(body(*game)) : Results();
              }));
  };
  game_.set("generation", 3);
  offer("restartWithMods", [](Game& game) {
    game.restartWithMods();
    return Value();
  });
  offer("zoomGateOK", [](Game& game) {  // whether a mod's key may change the view now
    // A missing HUD or field counts as not busy; the phase decides then.
    const bool busy = (game.hud && game.hud->busy()) || (game.field && game.field->isLocked());
    return Value(game.phase == "field" && !busy);
  });
}

// Each constant of a kind by its name without the prefix.
template <class F>
static void eachName(const Game& game, std::string_view kind, std::string_view prefix, F&& visit) {
  // A kind that the edition lacks leads to no visits instead of an error.
  const ConstantTable* all = game.constantSet().raw(kind);
  if (!all) return;
  // Ids of 0 and below are skipped. With the prefix `ITEM_`, a constant `ITEM_POTION` is visited
  // as `POTION`; the empty prefix used for songs keeps the full name.
  for (const ConstantTable::Entry& entry : all->entries())
    if (entry.id > 0 && entry.name.starts_with(prefix)) visit(std::string_view(entry.name).substr(prefix.size()), int(entry.id));
}

// Builds the tables by name that the `change...` handlers later read their records from, so their
// keys must be the ids that mods use.
void ModTables::publishNames() {
  auto species = table(), moves = table(), items = table(), trainers = table(), encounters = table(), sprites = table(), songs = table();
  // Numbers without a view are left out. The key is the view's own `id`, not the display name in
  // this table.
  for (const auto& [number, name] : *game_.kivvet->tables.names)
    if (auto view = names_.speciesView(number)) species->set(view->get("id"), view);
  for (const auto& [number, name] : *game_.kivvet->tables.moveNames)
    if (auto view = names_.moveView(number)) moves->set(view->get("id"), view);
  // The alias is added for each name, even if its number has no row.
  eachName(game_, "items", "ITEM_", [&](std::string_view name, int number) {
    game_.itemsData->addAlias(name, number);
    const Value row = game_.itemsData->items() ? game_.itemsData->items()->get(number) : Value();
    if (row.isTable()) items->set(name, row);  // the original row, since it contains no numbers to translate
  });
  // `named` translates the numbers in a row to names; `changeTrainer` goes the other way with
  // `numbered`.
  eachName(game_, "trainers", "TRAINER_", [&](std::string_view name, int number) {
    if (const Value row = game_.trainers->get(number); row.isTable()) trainers->set(name, names_.named(row));
  });
  eachName(game_, "event_objects", "OBJ_EVENT_GFX_", [&](std::string_view name, int number) { sprites->set(name, number); });
  eachName(game_, "songs", "", [&](std::string_view name, int number) { songs->set(name, number); });
  // Without encounter data the published table is empty but still there.
  if (const Table* all = game_.data->get("gen3Encounters").table())
    for (const auto& [map, creatures] : *all) encounters->set(map, names_.named(creatures));

  auto types = table();
  // `PHYSICAL_TYPES` has one bit for each type. The shift binds before the `&`, so with a mask of
  // binary 1010 types 1 and 3 would be physical, 0 and 2 special.
  for (int type = 0; type < Type::COUNT; ++type)
    types->set(names_.typeName(type), table({{"name", game_.kivvet->tables.typeNames->get(type)},
                                             {"category", PHYSICAL_TYPES >> type & 1 ? "physical" : "special"}}));
  game_.data->child("type_chart").set("types", types);

  const std::pair<const char*, Ref<Table>> homes[] = {{"kivvet", species},    {"moves", moves},           {"items", items},
                                                      {"trainers", trainers}, {"encounters", encounters}, {"gen3Sprites", sprites},
                                                      {"gen3Songs", songs}};
  for (const auto& [name, records] : homes) game_.data->set(name, records);
  // Both keys lead to one table, so text has no separate copy by name.
  game_.data->set("text", game_.data->get("gen3Text"));
  game_.data->set("evolution_methods", Evolution(game_).methods());
}

// --- changes by mods

Result<> ModTables::changed(std::string_view registry, const std::string& id, const Value& fields) {
  // Pairs a registry with the method that writes its changes; the three kinds of sound share one.
  struct Home {
    std::string_view registry;
    void (ModTables::*change)(const std::string& id, const Value& fields);
  };
  static constexpr Home HOMES[] = {{"kivvet", &ModTables::changeSpecies},
                                   {"moves", &ModTables::changeMove},
                                   {"items", &ModTables::changeItem},
                                   {"trainers", &ModTables::changeTrainer},
                                   {"encounters", &ModTables::changeEncounters},
                                   {"type_chart", &ModTables::changeType},
                                   {"text", &ModTables::changeText},
                                   {"songs", &ModTables::changeSound},
                                   {"sfx", &ModTables::changeSound},
                                   {"cries", &ModTables::changeSound}};
  const auto home = std::ranges::find(HOMES, registry, &Home::registry);
  // A registry that is not in the list is no error: the change counts as accepted and nothing is
  // written here.
  if (home == std::end(HOMES)) return {};
  // Handlers report bad input by throwing, and the caller gets it as a failed `Result`.
  return guard([&] {
    // A text is a plain value, and `changeSound` ignores the fields, so these two registries may
    // pass something other than a table.
    if (!fields.isTable() && registry != "text" && registry != "cries") throw std::runtime_error("its record must be a table");
    (this->*home->change)(id, fields);
  });
}

// Does not return, so callers may use the looked-up id after it without another check.
[[noreturn]] static void unknown(std::string_view what) {
  throw std::runtime_error("this edition has no such " + std::string(what) + ", and mods cannot add any");
}

// `fields` only tells which fields to write. The values come from the record in the game's data,
// and `setSpecies` puts them into the numbered tables.
void ModTables::changeSpecies(const std::string& id, const Value& fields) {
  const auto species = names_.speciesId(id);
  if (!species) unknown("creature");
  const Value record = game_.data->get("kivvet")[id];
  for (const auto& [field, value] : *fields.table()) names_.setSpecies(*species, field.text(), record[field.text()]);
}

// Works like `changeSpecies`, with moves.
void ModTables::changeMove(const std::string& id, const Value& fields) {
  const auto move = names_.moveId(id);
  if (!move) unknown("move");
  const Value record = game_.data->get("moves")[id];
  for (const auto& [field, value] : *fields.table()) names_.setMove(*move, field.text(), record[field.text()]);
}

// Replaces the item's row by the complete record, so the changed fields are not needed.
void ModTables::changeItem(const std::string& id, const Value&) {
  ItemsData& items = *game_.itemsData;
  if (!items.items()) throw std::runtime_error("this edition has no items");
  const Value record = game_.data->get("items")[id];
  // A record without a text as its name gets its id as the name.
  if (!record["name"].isText()) record.table()->set("name", std::string_view(id));
  // Unlike creatures and moves, items can be new: an id without a number is stored under its text.
  const auto number = items.toNumericId(id);
  if (number)
    items.items()->set(*number, record);
  else
    items.items()->set(std::string_view(id), record);
}

// The id comes without the prefix, so `RIVAL` is looked up as `TRAINER_RIVAL`.
void ModTables::changeTrainer(const std::string& id, const Value& fields) {
  const auto number = game_.constantSet().id("trainers", "TRAINER_" + id);
  Table* row = number ? game_.trainers->get(int(*number)).table() : nullptr;
  if (!row) unknown("trainer");
  // The numbered row needs numbers again where the record has names.
  const Value record = names_.numbered(game_.data->get("trainers")[id]);
  // Checked before the loop, so a change with a missing or empty party leaves the row as it was.
  if (!record["party"].isTable() || !record["party"].table()->length()) throw std::runtime_error("a party needs somebody");
  for (const auto& [field, value] : *fields.table()) row->set(field, record[field.text()]);
}

// The map must exist, but it need not have had encounters. Only the changed fields are written,
// with names translated back to numbers.
void ModTables::changeEncounters(const std::string& id, const Value& fields) {
  if (!game_.data->get("maps")[id].object()) unknown("map");
  const Value record = names_.numbered(game_.data->get("encounters")[id]);
  Table& own = game_.data->child("gen3Encounters").child(id);
  for (const auto& [field, value] : *fields.table()) own.set(field, record[field.text()]);
}

// Names of types change at once, effectiveness and category from the next battle on.
void ModTables::changeType(const std::string& id, const Value&) {
  // An id is a type or a pair. In `FIRE>WATER` the arrow is at 4, which gives `FIRE` and `WATER`;
  // without an arrow `substr` takes the whole id.
  const size_t arrow = id.find('>');
  const auto first = names_.typeId(std::string_view(id).substr(0, arrow));
  if (!first || (arrow != id.npos && !names_.typeId(std::string_view(id).substr(arrow + 1)))) unknown("type");
  // For a pair only the two names are checked; nothing is written here.
  if (arrow != id.npos) return;
  const Value record = game_.data->get("type_chart")["types"][id], category = record["category"];
  if (category.text() != "physical" && category.text() != "special") throw std::runtime_error("its category is physical or special");
  // The category is checked above but not stored; the name is the one thing written.
  if (record["name"].isText()) game_.kivvet->tables.typeNames->set(*first, record["name"]);
}

void ModTables::changeText(const std::string& id, const Value& text) {
  if (!text.isText()) throw std::runtime_error("it must be a text");
  // An id that the edition does not have is skipped without an error.
  if (game_.texts.has(id)) game_.texts.overrides->set(std::string_view(id), text);
}

// The id and fields do not matter: the first change of any sound creates the mods' audio, and
// later calls return at once. Without a host, chip, system or audio nothing happens.
void ModTables::changeSound(const std::string&, const Value&) {
  const core::Services& lent = game_.services;
  if (sounds_ || !lent.host || !lent.chip || !lent.system || !game_.audio) return;
  sound::Services services{.audio = lent.host->audio(),
                           .clock = lent.clock,
                           .system = *lent.system,
                           .runtime = lent.runtime,
                           .caches = lent.caches,
                           .versions = lent.versions,
                           .readFile = [&files = lent.host->files()](const std::string& prefix, const std::string& path) {
                             // The file under the prefix wins; the plain path is the fallback.
                             auto own = files.read(prefix + path);
                             return own ? own : files.read(path);
                           }};
  sounds_ = std::make_unique<ModAudio>(services, *lent.chip, game_.data, game_.audio->names());
  // The player's options are applied before the audio can use the object.
  sounds_->applyOptions(game_.options);
  game_.audio->setMods(sounds_.get());
}

}  // namespace gen3
