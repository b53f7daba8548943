// `Palace`: the facility where creatures choose their moves themselves. Their nature says how often they attack, defend or support;
// sometimes they do nothing.
#pragma once

#include "gen3/battle/facility.hpp"

namespace gen3 {

class Palace final : public Facility {
 public:
  explicit Palace(Ref<Table> data) : data_(std::move(data)) {}

  std::string_view kind() const override { return "palace"; }
  void start(Gen3BattleState&) override { positions_ = {}; }
  bool turnStart(Gen3BattleState& st, Adapter& adapter, bool headless) override;
  void actions(Gen3BattleState& st, Actions& chosen) override;
  std::optional<MoveResolution> resolveMove(Gen3BattleState& st, Adapter& adapter, const BattleAction& row) override;
  Ref<BattleAction> fightShortcut(Gen3BattleState& st, int position) override;

  enum Group { Attack, Defense, Support };
  static Group moveGroup(const MoveRow& move);

 private:
  struct Place {
    Ref<Creature> seen;
    bool desperate = false;      // at most half of its HP was left: from now on it chooses by other odds
    bool unable = false;         // it does nothing in this turn
    std::string_view refusal{};  // … and this message says why; empty: the usual one
  };

  void noteNewBattlers(const Gen3BattleState& st);
  Ref<BattleAction> makeOwnChoice(Adapter& adapter, int position);
  int choose(Adapter& adapter, int position);
  int chooseLikeTrainer(Adapter& adapter, int position, const std::array<bool, 4>& closed);
  int chooseFromOtherGroups(Adapter& adapter, int position, const std::array<bool, 4>& limited);
  int targetFor(Adapter& adapter, int position, const MoveRow& move) const;
  int preferredTarget(Adapter& adapter, int position) const;
  void checkSelection(Adapter& adapter, int position, int slot);

  const Ref<Table> data_;  // lists of the cartridge, counted from 0
  std::array<Place, 4> positions_;
  Adapter* adapter_ = nullptr;  // of the battle that runs
};

}  // namespace gen3
