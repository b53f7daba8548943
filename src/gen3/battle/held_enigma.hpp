// The enigma berry, whose effect comes from a card. The older pair keeps that effect in the player's record: {`holdEffect`,
// `holdEffectParam`, `itemEffect`}.
#pragma once

#include "gen3/session/game.hpp"

namespace gen3 {

class CardBerry final : public Enigma {
 public:
  explicit CardBerry(const Game& game) : game_(game) {}
  bool matches(const Gen3Session* session) const override;
  std::optional<Hold> localBattleInfo(const Gen3Session* session) const override;
  std::optional<Hold> battleInfo(const Table& berry) const override;
  Ref<Table> packet(const Gen3Session* session) const override;
  Ref<Table> decode(const Value& packet) const override;

 private:
  const Gen3Session* whose(const Gen3Session* session) const { return session ? session : game_.session.get(); }
  const Game& game_;
};

}  // namespace gen3
