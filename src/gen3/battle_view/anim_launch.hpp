// `AnimLauncher`: finds and starts the animation of a move, a status or an event. A mod's script comes before the cartridge's. A move that
// has neither gets a plain hit; anything else without a script ends at once.
#pragma once

#include "gen3/battle_view/anim_host.hpp"
#include "gen3/battle_view/battler_pics.hpp"
#include "gen3/session/game.hpp"

namespace gen3 {

class AnimLauncher {
 public:
  AnimLauncher(Game& game, AnimHost& host, const BattlerPics& pics);
  void load();  // reads the animations of the cartridge once, ahead of the first visible battle: the file is large

  // An animation between two positions, with the battlers as they are shown at the moment.
  AnimLaunch makeLaunch(const Gen3BattleState& st, int attacker, int target) const;

  bool move(const Value& move, AnimLaunch how);                                    // by number, or by name for a mod's move
  bool launchNamed(std::string_view list, std::string_view name, AnimLaunch how);  // `list`: "general", "special" or "status"
  void launchShiny(std::span<const int> positions,
                   std::function<void()> done);  // the sparkles of rare colours, for one or two battlers at once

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
