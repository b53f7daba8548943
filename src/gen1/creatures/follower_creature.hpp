// `FollowerCreature`: mood and happiness of the starter that walks behind the player in the third edition. On every other edition each call
// does nothing. The overworld moves the creature on the map.
#pragma once

#include "creatures/creature.hpp"
#include "gen1/session/game.hpp"

namespace gen1 {

class FollowerCreature {
 public:
  explicit FollowerCreature(Game& game) : game_(game), save_(*game.save) {}

  bool isStarterFollower(const creatures::Creature* creature) const;
  int happiness() const { return save_.get("followerHappiness").whole(90); }
  static constexpr int CALM = 128;
  int mood() const { return save_.get("followerMood").whole(CALM); }  // above: cheerful

  // "GYMLEADER" "LEVELUP" "FAINTED" "CARELESSTRAINER". A given `creature` must be the starter, except for "LEVELUP".
  void modifyHappiness(std::string_view reason, const creatures::Creature* creature = nullptr);
  void moodAfterBattle();
  void onMoveLearned(const creatures::Creature& creature, std::string_view move);

 private:
  bool isFollowerEdition() const { return game_.services.versions.get() == "vessik"; }
  Game& game_;
  Table& save_;
};

}  // namespace gen1
