// `Boot`: everything before the game itself: the intro, the title, the menu, and the mentor's speech. It runs by itself and reports what
// the player has decided.
#pragma once

#include "gen3/screens/hud.hpp"
#include "gen3/screens/talk.hpp"
#include "gen3/video/bg.hpp"

namespace gen3 {

struct BootAction {
  enum Kind { Continue, NewGame, Exit } action = Continue;
  std::string name, rivalName;  // for a new game
  int gender = 0;
  bool truck = false;  // it begins in the truck, on the way to the new home
};

class Boot {
 public:
  enum class Phase { INTRO, TITLE, TITLE_CRY, TITLE_RESTART, MENU, NEW_GAME, OPTIONS };
  enum class SaveStatus {
    Ok,
    Error,    // an older copy stands in for the file
    Invalid,  // it cannot be read
  };

  Boot(Game& game, GameHud& hud, Bg* bg) : game_(game), ui_(*game.ui), hud_(hud), bg_(bg) {}  // null `bg`: nothing is drawn
  ~Boot() {
    if (bg_) bg_->reset();
  }

  std::optional<PlayerSummary> continueInfo;  // none: there is no save to continue
  SaveStatus saveStatus = SaveStatus::Ok;

  void enterTitle();
  void enterMenu();
  std::optional<BootAction> update();  // once a logic step
  void draw();                         // on a picture of 240×160

  Phase phase = Phase::INTRO;
  int timer = 0;  // steps of the phase
  // The handheld's own pace, whatever game speed is set.
  bool runsAtOwnPace() const { return phase <= Phase::TITLE_RESTART; }

 private:
  enum class Row { Continue, NewGame, Options, Mods, Exit };

  void enter(Phase next);
  void updateTitle();
  std::optional<BootAction> updateMenu();
  void speech(Talk& talk);
  std::string askName(Talk& talk, std::string_view question, const char* pattern, std::span<const std::string_view> names);

  void drawTitle();
  void drawMenu();
  void drawSpeech();
  void drawLayers(float slide, bool nearest = true);
  void creature(int species, float x, float y);

  Game& game_;
  Ui& ui_;
  GameHud& hud_;
  Bg* bg_;
  std::vector<Row> rows_;
  int row_ = 0;
  bool saveWarningShown_ = false;  // the player was told what is wrong with the save

  enum class Shown { Nobody, Mentor, Creature, Players, Player };  // while the mentor speaks
  Shown shown_ = Shown::Nobody;
  float scale_ = 1;  // the scale of the player's picture
  BootAction made_;
  std::unique_ptr<Talk> talk_;
};

}  // namespace gen3
