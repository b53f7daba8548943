/*
 * Passes input to the letter board until it reports that it is finished, then closes with the
 * name, or with an empty value if nothing was entered.
 */
#include "gen1/screens/naming_screen.hpp"

namespace gen1 {

NamingScreen::NamingScreen(Game& game, const Value& options)
    : Screen(game, "NamingScreen", options["onDone"]),
      title_(options["title"].text()),
      species_(options["dez"]["species"].text()),
      board_(*theme, size_t(std::max(1, options["maxLen"].whole(10)))) {}

void NamingScreen::update(double) {
  ++step_;
  if (!board_.update(*game.input)) return;
  const std::string name = board_.name();
  close(name.empty() ? Value() : Value(name));
}

void NamingScreen::paint() {
  if (species_.empty()) {
    text(title_, 1, 1);
  } else {
    // The icon changes between its two pictures every 16 updates.
    icon(species_, 8, 8, step_ / 16 % 2 == 1);
    text(game.dataset["kivvet"][species_]["name"].text(species_), 4, 0.5f);
    text(title_, 4, 1.75f);
  }
  board_.paint();
}

}  // namespace gen1
