/*
 * Looks up script commands by name in four tables and runs them, and supplies the table for tests,
 * jumps and saved state. A test leaves its answer in scene.result and a later conditional jump
 * reads it, so a row placed between them must not overwrite the result. Names of items and species
 * come from the dataset and fall back on the id.
 */
#include "gen1/scripts/commands.hpp"

#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_species.hpp"
#include "gen1/creatures/kivvet.hpp"

namespace gen1 {

// The tables are searched in the order written here, so the first match wins if two share a name.
// The pointer leads into a static table and stays valid.
const Command* findCommand(std::string_view name) {
  for (auto commands : {flowCommands(), goodsCommands(), actorCommands(), stageCommands()})
    for (const Command& command : commands)
      if (command.name == name) return &command;
  return nullptr;
}

// True means that the command was found and run, not that it achieved anything; commands report
// that through the scene.
bool playCommand(Scene& scene, std::string_view name, Args arguments) {
  const Command* command = findCommand(name);
  if (command) command->run(scene, arguments);
  return command;
}

std::string itemName(const Game& game, std::string_view item) { return std::string(game.dataset["items"][item]["name"].text(item)); }
// An id is recognised first and returned at once. Otherwise the rows are searched for that display
// name, and a name that matches nothing comes back unchanged.
std::string itemCalled(const Game& game, std::string_view name) {
  const Value items = game.dataset["items"];
  if (!items.isTable() || items.table()->has(name)) return std::string(name);
  for (const auto& [id, row] : *items.table())
    if (row["name"] == name) return std::string(id.text());
  return std::string(name);
}
std::string speciesName(const Game& game, std::string_view species) {
  return std::string(game.dataset["kivvet"][species]["name"].text(species));
}

// Grass is tested before water, and 1 is also the answer when neither flag is set.
int starterChoice(const Game& game) {
  Value set = game.save->get("flags");
  return set[flags::EVENT_CHOSE_STARTER_GRASS].truthy() ? 3 : set[flags::EVENT_CHOSE_STARTER_WATER].truthy() ? 2 : 1;
}

// --- tests, jumps and state

static bool holds(const Value& count) { return count.isNumber() ? count.number() > 0 : count.truthy(); }

// Leaves the name in stringBuffer for a text that follows. STARTERS must keep the order of
// starterChoice: choice 3 reads index 2, grass. In "vessik" the flags play no part.
static void loadStarterName(Scene& scene, Args) {
  static constexpr std::string_view STARTERS[] = {species::STARTER_FIRE, species::STARTER_WATER, species::STARTER_GRASS};
  bool vessik = scene.game.services.versions.get() == "vessik";
  scene.game.stringBuffer = speciesName(scene.game, vessik ? species::FOLLOWER : STARTERS[starterChoice(scene.game) - 1]);
}

// Slots count from 1, and the first empty one ends the loop.
static void healParty(Scene& scene, Args) {
  Table& party = scene.game.save->child("party");
  for (int i = 1; Ref<Creature> creature = Creature::at(party, i, scene.game.data); ++i) Kivvet::heal(scene.game.data, *creature);
}

static constexpr Command FLOW_COMMANDS[] = {
    {"label", [](Scene&, Args) {}},
    {"jump", [](Scene& s, Args a) { s.jump(argument(a, 0)); }},
    {"jump_if_true",
     [](Scene& s, Args a) {
       if (s.result) s.jump(argument(a, 0));
     }},
    {"jump_if_false",
     [](Scene& s, Args a) {
       if (!s.result) s.jump(argument(a, 0));
     }},
    {"check_flag", [](Scene& s, Args a) { s.result = s.has(text(a)); }},
    {"check_item", [](Scene& s, Args a) { s.result = holds(s.game.save->get("inventory")[text(a)]); }},
    {"check_money", [](Scene& s, Args a) { s.result = s.game.save->get("money").number() >= argument(a, 0).number(); }},
    {"check_dex_owned",
     [](Scene& s, Args a) {
       // A negative count is raised to 0 before the cast; as size_t, -1 would become a huge number
       // that no count could reach.
       s.result = s.game.save->child("kivdex").child("owned").size() >= size_t(std::max(0, argument(a, 0).whole()));
     }},
    {"check_battle_result", [](Scene& s, Args a) { s.result = s.lastOutcome == text(a); }},
    {"set_flag", [](Scene& s, Args a) { s.set(text(a)); }},
    {"clear_flag", [](Scene& s, Args a) { s.game.save->child("flags").set(text(a), {}); }},
    {"set_field", [](Scene& s, Args a) { s.game.save->set(text(a), argument(a, 1)); }},
    {"set_option",
     [](Scene& s, Args a) {
       s.game.options->set(text(a), argument(a, 1));
       s.game.applyOptions();
     }},
    {"mark_seen", [](Scene& s, Args a) { markSeen(*s.game.save, text(a)); }},
    {"heal_party", healParty},
    {"set_catch_rate",
     [](Scene& s, Args a) {
       // An empty party slot is passed over silently.
       if (auto c = Creature::at(s.game.save->child("party"), argument(a, 0).whole(), s.game.data)) c->set("catchRate", argument(a, 1));
     }},
    {"load_player_starter_name", loadStarterName},
    {"remember_outdoor",
     [](Scene& s, Args a) {
       s.game.save->set("lastOutdoor", table({{"id", argument(a, 0)}, {"x", argument(a, 1)}, {"y", argument(a, 2)}}));
     }},
};

std::span<const Command> flowCommands() { return FLOW_COMMANDS; }

}  // namespace gen1
