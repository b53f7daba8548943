// The practice edition later in the story: the player has a strong creature and a repel, so that no weak wild ones appear.
#pragma once

#include <gtest/gtest.h>

#include "core/ids/gen1_flags.hpp"
#include "gen1/overworld/practice_world.hpp"

namespace gen1 {

struct Journey : PracticeWorld {
  Journey() {
    walker.settle();
    friendly = Kivvet::make(game->data, "DEZ_004", 100, chance);
    teach("SURF")->pp = 200;  // enough for the whole way
    game->save->child("party").append(friendly);
    game->save->set("repelSteps", 100000);
    for (std::string_view flag : {flags::EVENT_GOT_STARTER, flags::EVENT_BATTLED_RIVAL_IN_MENTORS_LAB, flags::EVENT_GOT_KIVDEX})
      game->save->child("flags").set(flag, true);
  }
  Ref<MoveSlot> teach(std::string_view move) {
    Ref<MoveSlot> slot = Kivvet::newMove(game->data, move);
    friendly->moves->set(++taught_, slot);
    return slot;
  }
  bool has(std::string_view flag) const { return game->save->get("flags")[flag].truthy(); }
  int carries(std::string_view item) const { return game->save->get("inventory")[item].whole(); }
  void pack(std::string_view item) { game->save->child("inventory").set(item, 1); }

  void begin(std::string_view map, int x, int y) {
    walker.world().warpToMapId(map, x, y);
    walker.settle();
  }
  void along(std::initializer_list<std::string_view> maps) {
    for (std::string_view map : maps) {
      walker.into(map);
      ASSERT_EQ(walker.world().map->id, map) << walker.where();
    }
  }
  void use(std::string_view way) {  // presses A at whatever is there
    walker.face(way);
    walker.press("a");
    walker.settle();
  }
  // Walks cell by cell in one direction, also over water and behind boulders.
  template <class Until>
  void onward(std::string_view way, Until until) {
    for (int i = 0; i < 60 && !until(); ++i) {
      walker.hold(way, 4);
      walker.settle();
    }
  }
  void push(std::string_view boulder, std::string_view way, int x, int y) {  // until the boulder lies there, or is gone
    onward(way, [&] {
      Ref<Actor> there = walker.world().npcByName(boulder);
      return !there || (there->cellX == x && there->cellY == y);
    });
  }

  Ref<Creature> friendly;

 private:
  int taught_ = 0;
};

}  // namespace gen1
