// `TradePage`: the trade screen of generation 3: both offered creatures, and a menu.
#pragma once

#include "gen3/creatures/creature.hpp"
#include "gen3/screens/talk_page.hpp"
#include "link/trade.hpp"

namespace links {

class TradePage final : public gen3::TalkPage {
 public:
  TradePage(gen3::Game& game, Client& client, std::function<void()> done);

 private:
  struct Shown {
    Value packed;
    Ref<gen3::Creature> dez;  // null: not chosen yet
  };
  void idle() override;
  void paint() override;
  void look(Shown& at, const Value& packed);
  void choose(gen3::Talk& talk);
  std::string mayTrade() const;  // why they may not; empty: they may
  void leave();

  std::shared_ptr<Link> link_;
  Trade trade_;
  Shown own_, theirs_;
  int row_ = 0;
  bool met_ = false, left_ = false;
};

}  // namespace links
