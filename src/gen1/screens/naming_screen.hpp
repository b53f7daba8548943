// `NamingScreen`: a name entered letter by letter. An empty one counts as none.
#pragma once

#include "gen1/screens/screen.hpp"
#include "render/name_entry.hpp"

namespace gen1 {

struct NamingScreen : Screen {
  NamingScreen(Game& game, const Value& options);  // {`title`, `maxLen`, `dez`: the creature to name, `onDone`(name or none)}
  void update(double) override;

 private:
  void paint() override;

  std::string title_, species_;  // `species_` is empty for people
  render::NameEntry board_;
  int step_ = 0;
};

}  // namespace gen1
