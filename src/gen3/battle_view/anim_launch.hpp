// `AnimLauncher`: plays what a battle names: a move, a change, a status. A mod's script comes before the cartridge's; a move that neither
// knows is a plain hit, anything else is over at once.
#pragma once

#include "gen3/battle_view/anim_host.hpp"
#include "gen3/battle_view/battler_pics.hpp"
#include "gen3/session/game.hpp"

namespace gen3 {

class AnimLauncher {
 public:
  AnimLauncher(Game& game, AnimHost& host, const BattlerPics& pics);
  void load();  // once, before the first battle is seen: the file is large

  // The two of them as they stand and show at the moment.
  AnimLaunch between(const Gen3BattleState& st, int attacker, int target) const;

  bool move(const Value& move, AnimLaunch how);                              // by number, or by the name that a mod gave its own
  bool named(std::string_view list, std::string_view name, AnimLaunch how);  // "general" "special" "status"
  void shiny(std::span<const int> positions, std::function<void()> done);    // two of them sparkle together

 private:
  Ref<Table> moveScript(const Value& move) const;
  std::optional<int> indexOf(std::string_view list, std::string_view name) const;

  Game& game_;
  AnimHost& host_;
  const BattlerPics& pics_;
  bool loaded_ = false;
  Ref<Table> data_;  // null: the cartridge has no animations
  std::optional<AnimPack> pack_;
};

}  // namespace gen3
