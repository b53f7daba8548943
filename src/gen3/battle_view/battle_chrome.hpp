// `BattleChrome`: what a battle is framed by: the country behind it, boxes and bars of those who fight, trays of small balls, the panel
// below. Pictures are the cache's, in `ui/battle`; without them there are plain shapes.
#pragma once

#include "gen3/battle_view/anim_records.hpp"
#include "gen3/video/ui.hpp"

namespace gen3 {

class BattleChrome {
 public:
  static constexpr int FIELD = 112;  // rows of the picture above the panel
  enum class Panel { Words, Menu, Moves };
  enum class Box { Player, Enemy, DoublesPlayer, DoublesEnemy, Safari };
  enum class HpLevel { Full, Green, Yellow, Red };

  explicit BattleChrome(Ui& ui) : ui_(ui) {}

  // `passed`: px that the country has gone by while a battle opens; after `JOURNEY` of them it stands where it belongs.
  static constexpr int JOURNEY = 924;
  void terrain(std::string_view key, float foeX, float playerX, int passed = 0);
  void panel(Panel panel);

  // From the top left corner of each.
  void box(Box box, float x, float y);
  void hpBar(float x, float y, double hp, int maximum);  // with its label, 64 × 8
  void expBar(float x, float y, double ratio);           // 64 px
  static HpLevel hpLevel(double hp, int maximum);

  static float ballAt(bool foe, int slot) { return (foe ? 30.f : 160.f) + 10 * float(slot); }  // slots from 0; its left edge
  void tray(bool foe, const BattleStage::PartyBar& tray);
  void ball(SmallBall ball, float x, float y) { ui_.pictures.draw("battle", "balls", x, y, int(ball)); }

 private:
  void fill(host::Color color, host::Rect place);
  Ui& ui_;
};

}  // namespace gen3
