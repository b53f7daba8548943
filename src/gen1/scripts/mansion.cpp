// The burnt mansion: the switch in any of its statues moves the gates of all floors; three holes lead down.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_sounds.hpp"
#include "gen1/scripts/story.hpp"

namespace gen1 {
namespace {

// off and on are the blocks for the two states of the one switch, not for a closed and an open
// gate.
struct MansionGate {
  std::string_view map;
  int bx, by, off, on;
};
// One press changes gates in opposite directions: on the first floor the block at (12, 6) goes
// from 0x0E to 0x2D, while the one at (8, 3) goes from 0x2D to 0x0E.
constexpr MansionGate MANSION_GATES[] = {
    {maps::TOWN10_MANSION_1F, 12, 6, 0x0E, 0x2D},  {maps::TOWN10_MANSION_1F, 8, 3, 0x2D, 0x0E},
    {maps::TOWN10_MANSION_1F, 10, 8, 0x2D, 0x0E},  {maps::TOWN10_MANSION_1F, 13, 13, 0x2D, 0x0E},
    {maps::TOWN10_MANSION_2F, 4, 2, 0x0E, 0x5F},   {maps::TOWN10_MANSION_2F, 9, 4, 0x54, 0x0E},
    {maps::TOWN10_MANSION_2F, 3, 11, 0x5F, 0x0E},  {maps::TOWN10_MANSION_3F, 7, 2, 0x0E, 0x5F},
    {maps::TOWN10_MANSION_3F, 7, 5, 0x5F, 0x0E},   {maps::TOWN10_MANSION_B1F, 13, 8, 0x0E, 0x2D},
    {maps::TOWN10_MANSION_B1F, 6, 11, 0x0E, 0x5F}, {maps::TOWN10_MANSION_B1F, 4, 3, 0x5F, 0x0E},
    {maps::TOWN10_MANSION_B1F, 8, 8, 0x54, 0x0E},
};

// Only the gates of the current map are replaced; the other floors catch up from the flag when
// they are entered. The default argument lets statue call this entry hook without an arrival.
void setMansionGates(Overworld& ow, const Arrival& = {}) {
  bool on = hasFlag(ow, flags::EVENT_MANSION_SWITCH_ON);
  for (const MansionGate& gate : MANSION_GATES)
    if (gate.map == ow.map->id) ow.replaceBlock(gate.bx, gate.by, on ? gate.on : gate.off);
}

// The first floor has its own texts, and all other floors share those of the second. Declining
// changes nothing.
void statue(Scene& scene) {
  bool ground = scene.ow.map->id == maps::TOWN10_MANSION_1F;
  if (!scene.ask(ground ? lines::Town10Mansion1FSwitchQuestion : lines::Town10Mansion2FSwitchQuestion))
    return scene.say(ground ? lines::Town10Mansion1FSwitchNotPressed : lines::Town10Mansion2FSwitchNotPressed);
  scene.say(ground ? lines::Town10Mansion1FSwitchPressed : lines::Town10Mansion2FSwitchPressed);
  // The switch toggles: a set flag is replaced by an empty value, an unset one by true.
  Value on = scene.has(flags::EVENT_MANSION_SWITCH_ON) ? Value() : Value(true);
  scene.game.save->child("flags").set(flags::EVENT_MANSION_SWITCH_ON, on);
  render::Theme::of(scene.game).play(sounds::Go_Inside);
  // Must come after the flag is saved, because the blocks are chosen from it.
  setMansionGates(scene.ow);
}

// x and y are compared with the statue's own cell, and the player must face up, so the switch
// can't be reached from the side. True tells the caller that the press has been used.
bool pressInMansion(Overworld& ow, int x, int y) {
  struct Statue {
    std::string_view map;
    int x, y;
  };
  static constexpr Statue STATUES[] = {{maps::TOWN10_MANSION_1F, 2, 5},
                                       {maps::TOWN10_MANSION_2F, 2, 11},
                                       {maps::TOWN10_MANSION_3F, 10, 5},
                                       {maps::TOWN10_MANSION_B1F, 20, 3},
                                       {maps::TOWN10_MANSION_B1F, 18, 25}};
  bool there =
      std::any_of(std::begin(STATUES), std::end(STATUES), [&](const Statue& at) { return at.map == ow.map->id && at.x == x && at.y == y; });
  if (!there || ow.player->facing != "up") return false;
  ow.runner->run(statue);
  return true;
}

// Registered for the third floor only. The hole at x 19 leads one floor down to (18, 14); those at
// 16 and 17 pass the second floor and end on the first at (16, 14).
bool fallInMansion(Overworld& ow, int x, int y) {
  if (y != 14 || (x != 16 && x != 17 && x != 19)) return false;
  if (x == 19)
    ow.fallThroughHole(maps::TOWN10_MANSION_2F, 18, 14, ow.player->facing);
  else
    ow.fallThroughHole(maps::TOWN10_MANSION_1F, 16, 14, ow.player->facing);
  return true;
}

constexpr MapModule MANSION_MAPS[] = {
    {.map = maps::TOWN10_MANSION_1F, .onEnter = setMansionGates, .onInteract = pressInMansion},
    {.map = maps::TOWN10_MANSION_2F, .onEnter = setMansionGates, .onInteract = pressInMansion},
    {.map = maps::TOWN10_MANSION_3F, .onEnter = setMansionGates, .onStep = fallInMansion, .onInteract = pressInMansion},
    {.map = maps::TOWN10_MANSION_B1F, .onEnter = setMansionGates, .onInteract = pressInMansion},
};

}  // namespace

std::span<const MapModule> mansionMaps() { return MANSION_MAPS; }

}  // namespace gen1
