// Saving, with a look at what will be saved.
#include "gen3/screens/make.hpp"
#include "save/save_data.hpp"

namespace gen3 {
namespace {

struct SaveMenu final : Screen {
  SaveMenu(Game& game, const Value& options)
      : Screen(game, "save_menu", options, Kind::Box), player_(PlayerSummary::of(game, Value(game.session))) {}

  void step() override {
    if (std::exchange(asked_, true)) return;
    ask(game.strings("Would you like to save the game?"), [this](bool yes) {
      if (!yes) return finish("onDone", false);
      if (!game.services.saves || !game.services.saves->previousFileDiffers(*game.save)) return save();
      ask(game.strings("There is another game in this place.\fShall it be replaced?"), [this](bool replace) {
        if (replace) return save();
        finish("onDone", false);
      });
    });
  }

  void paint() override {
    box({1, 1, 16, 10});
    text(player_.location.empty() ? player_.name : player_.location, 2, 2);
    const std::pair<std::string_view, std::string> rows[] = {{core::Strings::source("BADGES"), std::to_string(player_.badges)},
                                                             {core::Strings::source("KIVDEX"), std::to_string(player_.dexCount)},
                                                             {core::Strings::source("TIME"), player_.time}};
    float y = 4;
    for (const auto& [label, value] : rows) {
      text(game.strings.lookup(label), 2, y);
      textRight(value, 16, y);
      y += 2;
    }
  }

 private:
  void save() {
    const Result<> saved = game.saveGame();
    if (saved) ui.play("SE_SAVE");
    say(saved ? game.strings("{PLAYER} saved the game.") : game.strings("The game could not be saved.\f%s", saved.error()),
        [this, ok = bool(saved)] { finish("onDone", ok); });
  }

  const PlayerSummary player_;
  bool asked_ = false;
};

}  // namespace

void addSaveMenu(Game& game) { add<SaveMenu>(game, "save_menu"); }

}  // namespace gen3
