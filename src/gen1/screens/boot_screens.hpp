// The start of a game: the opening, the title, the mentor's speech.
#pragma once

#include "gen1/screens/screen.hpp"

namespace gen1 {

// A few drawn scenes; any button skips them. Without pictures it closes in its first step.
struct IntroMovie : Screen {
  IntroMovie(Game& game, std::string_view id, Value done);
  void enter(Args) override;
  void update(double) override;

 private:
  void paint() override;
  std::vector<std::string> scenes_;
  int step_ = 0;
};

struct TitleState : Screen {
  TitleState(Game& game, Value actions);  // {`newGame`, `continue`, `exit`}; without `exit` there is no such row
  void enter(Args) override;
  void update(double) override;

 private:
  void paint() override;
  void openMenu();
  Value actions_;
  int step_ = 0;
};

// The mentor's speech, in which the player chooses his own and the rival's name. The world waits below it.
struct IntroSpeech : Screen {
  IntroSpeech(Game& game, Value done);
  void enter(Args) override;

 private:
  void paint() override;
  void greet();
  void askName(const char* who, std::string_view question, std::function<void()> then);
  struct {
    std::string picture, colours;
  } shown_;  // the picture above the text
};

}  // namespace gen1
