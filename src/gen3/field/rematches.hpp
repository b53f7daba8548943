// `Rematches`: battles against trainers who were beaten before. In the first family the player rings a bell to ask those nearby; in
// `torvane` trainers call by themselves once the game is completed. A trainer who wants a rematch is marked as not beaten, so that the
// ordinary battle can be fought again.
#pragma once

#include <set>

#include "gen3/session/game.hpp"

namespace gen3 {

class Field;

class Rematches final : public VsSeeker {
 public:
  explicit Rematches(Field& field) : field_(field) {}

  bool canUseHere(const Gen3Session&) override;
  std::string notTimeText() override;
  bool use(Gen3Session&) override;  // → a trainer wants a rematch
  void onWildBattleStart(Gen3Session& session) override { maybeCall(session); }
  void onTrainerBattleStart(Gen3Session& session) override { maybeCall(session); }

  struct Caller {
    int trainer;
    std::string map;
  };
  static std::vector<Caller> callers(const Game& game);  // trainers who have called and are not beaten again yet

 private:
  void maybeCall(Gen3Session& session);
  void markForRematch(Gen3Session& session, int trainer) const;
  std::vector<Caller> trainersOnMaps() const;  // all trainers on maps who battle on sight

  Field& field_;
  std::shared_ptr<const MapState::World> askedInWorld_;
  std::set<int> asked_;  // trainers who have been asked on the current map; they are asked again after the player has left it
};

}  // namespace gen3
