// The START menu. It offers only pages that exist.
#include "gen3/screens/add_screens.hpp"
#include "gen3/screens/dez_draw.hpp"
#include "gen3/session/battle_facilities.hpp"
#include "gen3/session/field_port.hpp"
#include "gen3/video/gfx.hpp"

namespace gen3 {
namespace {

// Builds the START menu from a fixed table, keeping the rows that the session allows at the moment
// of opening. The constructor filters the table once; step and paint then work on the rows kept,
// with EXIT as one more row behind them. The cursor lives outside the menu and outlasts it.
struct StartEntry {
  std::string_view screen, label;  // without a label: the player's name
  std::string_view flag = {};      // a flag of the story that must be set
};
constexpr std::string_view RETIRE = "retire";
// The order here is the order on the picture. Labels stay source texts until paint looks them up,
// and the empty one gives way to the player's name.
constexpr StartEntry START_ENTRIES[] = {
    {RETIRE, core::Strings::source("RETIRE")},
    {"kivdex", core::Strings::source("KIVDEX"), "FLAG_SYS_KIVDEX_GET"},
    {"party_menu", core::Strings::source("KIVVET"), "FLAG_SYS_KIVVET_GET"},
    {"bag_menu", core::Strings::source("BAG")},
    {"kivnav", core::Strings::source("KIVNAV"), "FLAG_SYS_KIVNAV_GET"},
    {"trainer_card", ""},
    {"save_menu", core::Strings::source("SAVE")},
    {"option_menu", core::Strings::source("OPTION")},
    {"mod_manager", core::Strings::source("MODS")},
};

struct StartMenu final : Screen {
  // The remembered row may come from a longer menu, so it is clamped; rows_.size() is allowed,
  // because that is EXIT.
  StartMenu(Game& game, const Value& options) : Screen(game, "start_menu", options, Kind::Box), row_(ui.remembered<int>("start_menu")) {
    for (const StartEntry& entry : START_ENTRIES)
      if (shown(entry)) rows_.push_back(&entry);
    *row_ = std::clamp(*row_, 0, int(rows_.size()));
  }

  void step() override {
    const std::string_view way = direction.step(*game.input);
    // EXIT is counted too. Going up adds count - 1 instead of subtracting 1, which keeps the
    // remainder from turning negative: with 8 rows, up from 0 gives 7, and down from 7 gives 0.
    const int count = int(rows_.size()) + 1;
    if (way == "up" || way == "down") {
      ui.play("SE_SELECT");
      *row_ = (*row_ + (way == "up" ? count - 1 : 1)) % count;
    }
    const bool leaves = pressed("b") || pressed("start"), chosen = pressed("a");
    if (!leaves && !chosen) return;
    ui.play("SE_SELECT");
    if (leaves || *row_ == int(rows_.size())) return finish("onClose");
    if (rows_[size_t(*row_)]->screen == RETIRE) return retire();
    game.screens.push(game, rows_[size_t(*row_)]->screen, table());
  }

  // Leaves the safari, as if the last ball had been thrown.
  void retire() {
    ask(game.strings("Leave the safari now?"), [this](bool yes) {
      if (!yes) return;
      finish("onClose");
      game.small.safari->outOfBalls(*game.session);
    });
  }

  void paint() override {
    if (inSafari()) {
      const DezDraw draw{game, ui};
      box({0, 0, 11, 3});
      draw.row("BALLS", std::to_string(game.small.safari->balls(*game.session)), 7, 80, 7);
    }
    constexpr int LEFT = Gfx::START_LEFT, TOP = Gfx::START_TOP;
    // Each row is two tiles high; the 4 is two tiles for EXIT and one each for the upper and lower
    // border. Seven entries make 18 tiles.
    box({LEFT - 1, TOP - 1, Gfx::START_WIDTH + 2, 2 * int(rows_.size()) + 4});
    DezDraw{game, ui}.fill(Tints::LIT, {LEFT * 8 - 2, float(TOP + 2 * *row_) * 8, Gfx::START_WIDTH * 8 + 4, 15}, 2);
    float y = TOP;
    for (const StartEntry* entry : rows_) {
      DezDraw{game, ui}.fitted(entry->label.empty() ? std::string_view(game.session->name) : game.strings.lookup(entry->label),
                               (LEFT + 1) * 8, y * 8, (Gfx::START_WIDTH - 1) * 8);
      y += 2;
    }
    text(game.strings.lookup("EXIT"), LEFT + 1, y);
    ui.window.cursor(LEFT, float(TOP + 2 * *row_));
  }

 private:
  bool inSafari() const { return game.session && game.small.safari->isActive(*game.session); }
  bool shown(const StartEntry& entry) {
    // RETIRE names no screen, so it must be settled before offered is asked. During a safari it
    // appears while SAVE goes, as saveOffered then says no.
    if (entry.screen == RETIRE) return inSafari();
    if (!offered(game, entry.screen)) return false;
    if (entry.screen == "save_menu") return saveOffered(game);
    const auto flag = entry.flag.empty() ? std::nullopt : game.constantSet().flag(entry.flag);
    // A flag that the constants do not know hides the row, just like one that is not set.
    return entry.flag.empty() || (flag && game.flags.getFlag(Value(game.session), int(*flag)));
  }

  // Pointers into START_ENTRIES, which lives as long as the program.
  std::vector<const StartEntry*> rows_;
  const std::shared_ptr<int> row_;
};

}  // namespace

// Saving needs a session and is withheld in a link room, in the safari and in a battle facility.
// The session is tested first, because the safari test dereferences it.
bool saveOffered(Game& game) {
  const bool linked = game.linkPlayers && game.linkPlayers->inLinkRoom();
  return game.session && !linked && !game.small.safari->isActive(*game.session) && battleFacility(game).empty();
}

void addStartMenu(Game& game) { add<StartMenu>(game, "start_menu"); }

}  // namespace gen3
