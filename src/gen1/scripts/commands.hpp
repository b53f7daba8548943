// The commands of scripts, by name. Arguments that a row leaves out are none.
#pragma once

#include "gen1/creatures/kivvet.hpp"
#include "gen1/scripts/scene.hpp"

namespace gen1 {

struct Command {
  std::string_view name;
  void (*run)(Scene& scene, Args arguments);
};

std::span<const Command> flowCommands();   // tests, jumps, flags and other state
std::span<const Command> goodsCommands();  // items, money, creatures, trades
std::span<const Command> actorCommands();  // people and objects, and the map itself
std::span<const Command> stageCommands();  // texts, screens, battles, sound, time
const Command* findCommand(std::string_view name);
bool playCommand(Scene& scene, std::string_view name, Args arguments);  // false: there is no such command
inline bool playCommand(Scene& scene, std::string_view name, std::initializer_list<Value> arguments) {
  return playCommand(scene, name, Args(arguments.begin(), arguments.size()));
}

// Commands that hooks call directly. They never wait.
void showObject(Overworld& ow, std::string_view map, std::string_view object, bool shown = true);  // on any map; the save remembers it
inline void hideObject(Overworld& ow, std::string_view map, std::string_view object) { showObject(ow, map, object, false); }
void faceObject(Overworld& ow, int index, std::string_view direction);

// Shared by several commands.
inline std::string_view text(Args a, size_t i = 0) { return argument(a, i).text(); }
inline int whole(Args a, size_t i) { return argument(a, i).whole(); }
void clearShip(Map& dock, int blocks = 4);  // `blocks`: how much of the ship's length is water already
std::string itemName(const Game& game, std::string_view item);
std::string itemCalled(const Game& game, std::string_view name);  // the id of "TM18"; an id stays as it is
std::string speciesName(const Game& game, std::string_view species);
int starterChoice(const Game& game);                    // 1 fire, 2 water, 3 grass
Ref<Creature> pickFromParty(Scene& scene);              // null: cancelled with B
std::string askName(Scene& scene, Creature& creature);  // empty: the creature keeps its own name

}  // namespace gen1
