// `NamingScreen`: a name, letter by letter. An empty one is no name; B leaves only before the first letter, so that nobody who rubs out
// a name is thrown out.
#pragma once

#include "gen1/screens/screen.hpp"

namespace gen1 {

struct NamingScreen : Screen {
  NamingScreen(Game& game, const Value& options);  // {`title`, `maxLen`, `dez`: who gets it, `onDone`(name or none)}
  void update(double) override;

 private:
  void paint() override;
  void finish();

  std::string title_, name_, species_;  // the last is empty for people
  size_t most_;
  int row_ = 0, column_ = 0, step_ = 0;  // the row below the letters: case and END
  bool lower_ = false, written_ = false;
};

}  // namespace gen1
