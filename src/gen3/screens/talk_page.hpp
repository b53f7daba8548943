// `TalkPage`: a screen whose choices lead into chains of texts, questions and other pages. While one runs the page itself hears no buttons.
#pragma once

#include "gen3/screens/talk.hpp"

namespace gen3 {

struct TalkPage : Screen {
  using Screen::Screen;

 protected:
  void begin(std::function<void(Talk&)> body) { talk_ = std::make_unique<Talk>(game, std::move(body)); }
  // How many; none: no. `price`: of one, the sum stands beside it.
  std::optional<int> askAmount(Talk& talk, int most, int price = 0);
  void paintAmount();       // last of all
  virtual void idle() = 0;  // a step with the player's buttons
  void step() final { idle(); }
  bool talks() final {  // also while its windows have the buttons
    if (talk_ && !talk_->step()) {
      talk_ = nullptr;
      return true;
    }
    return talk_ != nullptr;
  }

 private:
  struct Amount {
    int value, most, price;
  };
  std::optional<Amount> amount_;
  std::unique_ptr<Talk> talk_;
};

}  // namespace gen3
