// Beaten trainers who want a rematch. In the first family a bell asks those within earshot; in `torvane` they call by themselves, once the
// player has nothing left to prove. A trainer who wants one counts as not beaten yet; the rest goes as it did the first time.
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
  bool use(Gen3Session&) override;  // → somebody wants to
  void onWildBattleStart(Gen3Session& session) override { mayCall(session); }
  void onTrainerBattleStart(Gen3Session& session) override { mayCall(session); }

  struct Caller {
    int trainer;
    std::string map;
  };
  static std::vector<Caller> callers(const Game& game);  // who called, and still waits

 private:
  void mayCall(Gen3Session& session);
  void wantsAnother(Gen3Session& session, int trainer) const;
  std::vector<Caller> everybody() const;  // who stands somewhere and looks out for people to fight

  Field& field_;
  std::shared_ptr<const MapState::World> rungIn_;
  std::set<int> asked_;  // trainers there, who will not be asked again until the player has been elsewhere
};

}  // namespace gen3
