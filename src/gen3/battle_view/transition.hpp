// `BattleTransition`: from the field into a battle. Two or three grey flashes, an effect that turns all black, and then `done`.
#pragma once

#include "gen3/battle_view/transition_kit.hpp"

namespace gen3 {

class BattleTransition {
 public:
  explicit BattleTransition(Game& game) : game_(game) {}

  struct Options {
    bool skipIntro = false;
    bool overUi = false;  // over windows too, not the field alone
    bool female = false;  // the player is female
  };
  void start(int id, const Options& options, std::function<void()> done);  // replaces one that runs, whose `done` is never called
  void tick();                                                             // once a logic step
  bool isActive() const { return phase_ != Idle; }
  void abort();  // without calling `done`

  void drawWorld(const Ref<host::Canvas>& world, int w, int h);  // over the field
  void draw();                                                   // over a finished frame, if `drawWorld` was not called

 private:
  enum Phase { Idle, Intro, Main, Black };
  void intro();
  std::unique_ptr<TransitionEffect> make();
  void render(host::Graphics& g, const TransitionView& view, const Ref<host::Canvas>& field);
  void drawField(host::Graphics& g, const TransitionView& view, const Ref<host::Canvas>& field);
  void drawMosaic(host::Graphics& g, const TransitionView& view, const Ref<host::Canvas>& field);
  void drawBlack(host::Graphics& g, const TransitionView& view) const;
  Ref<host::Canvas> captured(host::Graphics& g, const Ref<host::Canvas>& from);

  Game& game_;
  Phase phase_ = Idle;
  int id_ = 0;
  Options options_;
  std::function<void()> done_;
  int clock_ = 0, gray_ = 0, flashes_ = 0;
  bool falls_ = false, worldDrawn_ = false;
  PalFade pal_;
  std::unique_ptr<TransitionEffect> effect_;
  Ref<host::Canvas> copy_, blocks_;
};

}  // namespace gen3
