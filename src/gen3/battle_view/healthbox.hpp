// `Healthboxes`: what the box beside each one who fights says of him. Numbers are the shown ones of `BattlerPresent`, which follow the
// battle's own at their pace.
#pragma once

#include "gen3/battle_view/battle_chrome.hpp"
#include "gen3/battle_view/battler_sprite.hpp"

namespace gen3 {

class Healthboxes {
 public:
  Healthboxes(Ui& ui, BattleChrome& chrome, AnimVm& vm, PictureEffects& effects) : ui_(ui), chrome_(chrome), vm_(vm), effects_(effects) {}

  void reset() { latches_ = {}; }  // a new battle
  void draw(const Gen3BattleState& st, int position, const ChosenBattler& chosen);

  struct Corner {
    float x, y;
  };
  Corner cornerOf(int position) const;                                                           // where it is at rest
  static int ailmentOf(const BattlerPresent& present, const Gen3Battler& who);                   // which icon, from 1; 0: he is well
  static std::string_view genderSign(const Gen3BattleState& st, const Gen3Battler& who);         // "♂" "♀"; empty: none shows
  bool wasCaught(const Gen3BattleState& st, int position, const Gen3Battler& who, int ailment);  // one like this wild one, before

 private:
  struct Pen {  // where this box lies, and in what colours it writes
    float x, y;
    bool player, lower;  // `lower`: letters stand on rows of tiles
    const Window::Colors* colors;
  };
  void say(const Pen& pen, std::string_view text, float x, float y);
  void end(const Pen& pen, std::string_view text, float x, float y);  // it ends there
  void names(const Pen& pen, const Gen3BattleState& st, int position, const Gen3Battler& who);
  void level(const Pen& pen, const Gen3Battler& who, int level);
  void hitPoints(const Pen& pen, double hp, int maximum, float x, float y);
  void hitPointsOnBar(const Pen& pen, double hp, int maximum, float x);
  void safari(const Pen& pen, const Gen3BattleState& st);
  bool condition(const Pen& pen, const Gen3BattleState& st, const Gen3Battler& who, int ailment, bool tall);  // false: nothing ails him
  const Window::Colors& colors();

  Ui& ui_;
  BattleChrome& chrome_;
  AnimVm& vm_;
  PictureEffects& effects_;
  Window::Colors colors_;
  struct Latch {  // the dex, and mods, are asked once for each newcomer and each change
    Ref<Gen3Battler> who;
    Ref<Creature> dez;
    int species = 0, ailment = 0;
    std::string name;
    bool caught = false;
  };
  std::array<Latch, 4> latches_;
};

}  // namespace gen3
