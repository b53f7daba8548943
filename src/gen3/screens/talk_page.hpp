// `TalkPage`: a screen whose choices lead into chains of texts, questions and other pages. While one runs the page itself gets no buttons.
#pragma once

#include "gen3/screens/talk.hpp"

namespace gen3 {

struct TalkPage : Screen {
  using Screen::Screen;

 protected:
  void begin(std::function<void(Talk&)> body) { talk_ = std::make_unique<Talk>(game, std::move(body)); }
  // Asks for a number up to `most`; none: cancelled. `price`: of one item; the total is shown beside the number.
  std::optional<int> askAmount(Talk& talk, int most, int price = 0);
  void paintAmount();       // call it last, so that it lies on top
  virtual void idle() = 0;  // a step in which the page has the player's buttons
  void step() final { idle(); }
  bool talks() final {  // true also while its windows have the buttons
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
