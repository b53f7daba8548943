// `FollowerCreature`: mood and happiness of the starter that walks behind the player in the third edition. On every other edition each call
// does nothing. The creature on the map belongs to the overworld.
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

  // "GYMLEADER" "LEVELUP" "FAINTED" "CARELESSTRAINER". With a creature it must be the starter, but for "LEVELUP".
  void modifyHappiness(std::string_view reason, const creatures::Creature* creature = nullptr);
  void moodAfterBattle();
  void onMoveLearned(const creatures::Creature& creature, std::string_view move);

 private:
  bool here() const { return game_.services.versions.get() == "vessik"; }
  Game& game_;
  Table& save_;
};

}  // namespace gen1
