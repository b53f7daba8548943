// Saving, with a look at what will be saved.
#include "gen3/screens/add_screens.hpp"
#include "gen3/screens/dez_draw.hpp"
#include "save/save_data.hpp"

namespace gen3 {
namespace {

struct SaveMenu final : Screen {
  // The summary is taken once, so the box keeps showing the game as it was on opening, even while
  // the save runs.
  SaveMenu(Game& game, const Value& options)
      : Screen(game, "save_menu", options, Kind::Box), player_(PlayerSummary::of(game, Value(game.session))) {}

  void step() override {
    // Only the first step asks. From then on the answers drive the screen, and later steps do
    // nothing.
    if (std::exchange(asked_, true)) return;
    ask(game.strings("Would you like to save the game?"), [this](bool yes) {
      if (!yes) return finish("onDone", false);
      // Without a save service, or when the earlier file does not differ, one yes is enough.
      // Otherwise a second question follows, and a no to either reports false to `onDone`.
      if (!game.services.saves || !game.services.saves->previousFileDiffers(*game.save)) return save();
      ask(game.strings("There is another game in this place.\fShall it be replaced?"), [this](bool replace) {
        if (!replace) return finish("onDone", false);
        // Must come before `save`, and happens only after the second yes.
        game.services.saves->replacePreviousGame(*game.save);
        save();
      });
    });
  }

  void paint() override {
    const DezDraw draw{game, ui};
    box({1, 1, 16, 10});
    draw.fitted(player_.location.empty() ? game.strings.lookup("SOMEWHERE") : std::string_view(player_.location), 16, 14, 112);
    draw.fill(Tints::EDGE, {16, 31, 112, 1});
    const std::pair<std::string_view, std::string> rows[] = {{core::Strings::source("PLAYER"), player_.name},
                                                             {core::Strings::source("BADGES"), std::to_string(player_.badges)},
                                                             {core::Strings::source("KIVDEX"), std::to_string(player_.dexCount)},
                                                             {core::Strings::source("TIME"), player_.time}};
    float y = 35;
    for (const auto& [label, value] : rows) {
      draw.row(label, value, 16, 127, y);
      y += 12;
    }
  }

 private:
  // `onDone` is called once the message is done, with true only if the save succeeded. The result
  // is copied into `ok` because `saved` is gone by then.
  void save() {
    const Result<> saved = game.saveGame();
    ui.play(saved ? "SE_SAVE" : "SE_FAILURE");
    say(saved ? game.strings("{PLAYER} saved the game.") : game.strings("The game could not be saved.\f%s", saved.error()),
        [this, ok = bool(saved)] { finish("onDone", ok); });
  }

  const PlayerSummary player_;
  bool asked_ = false;
};

}  // namespace

void addSaveMenu(Game& game) { add<SaveMenu>(game, "save_menu"); }

}  // namespace gen3
