// `Healthboxes`: draws the box of each battler: name, level, HP, status. The numbers are those of `BattlerPresent`, which follow the
// battle's own gradually.
#pragma once

#include "gen3/battle_view/battle_chrome.hpp"
#include "gen3/battle_view/battler_sprite.hpp"

namespace gen3 {

class Healthboxes {
 public:
  Healthboxes(Ui& ui, BattleChrome& chrome, AnimVm& vm, PictureEffects& effects) : ui_(ui), chrome_(chrome), vm_(vm), effects_(effects) {}

  void reset() { caughtAnswers_ = {}; }  // for a new battle
  void draw(const Gen3BattleState& st, int position, const BattlerHighlight& chosen);

  struct Corner {
    float x, y;
  };
  Corner cornerOf(int position) const;                                                    // where it is at rest
  static int shownAilment(const BattlerPresent& present, const Gen3Battler& who);         // the status icon, from 1; 0: healthy
  static std::string_view genderSign(const Gen3BattleState& st, const Gen3Battler& who);  // "♂" "♀"; empty: none shows
  bool showsCaughtMarker(const Gen3BattleState& st, int position, const Gen3Battler& who, int ailment);  // its species was caught before

 private:
  struct Pen {  // place and colours of the text in one box
    float x, y;
    bool player, lower;  // `lower`: the first line is 2 px lower, on a row of tiles
    const Window::Colors* colors;
  };
  void drawText(const Pen& pen, std::string_view text, float x, float y);
  void end(const Pen& pen, std::string_view text, float x, float y);  // right-aligned: it ends at `x`
  void names(const Pen& pen, const Gen3BattleState& st, int position, const Gen3Battler& who);
  void level(const Pen& pen, const Gen3Battler& who, int level);
  void drawHp(const Pen& pen, double hp, int maximum, float x, float y);
  void drawHpOnBar(const Pen& pen, double hp, int maximum, float x);
  void safari(const Pen& pen, const Gen3BattleState& st);
  bool drawStatus(const Pen& pen, const Gen3BattleState& st, const Gen3Battler& who, int ailment, bool tall);  // false: healthy
  const Window::Colors& colors();

  Ui& ui_;
  BattleChrome& chrome_;
  AnimVm& vm_;
  PictureEffects& effects_;
  Window::Colors colors_;
  struct CaughtAnswer {  // the dex and mods are asked only once for each new battler and each change
    Ref<Gen3Battler> who;
    Ref<Creature> dez;
    int species = 0, ailment = 0;
    std::string name;
    bool caught = false;
  };
  std::array<CaughtAnswer, 4> caughtAnswers_;
};

}  // namespace gen3
