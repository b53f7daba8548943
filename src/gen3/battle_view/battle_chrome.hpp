// `BattleChrome`: draws what frames a battle: landscape, health boxes and bars, trays of small balls, the panel below. Pictures come from
// `ui/battle` in the cache; without them there are plain shapes.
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
  enum class Layout { Kestmar, Torvane, Dunlow };  // of boxes and menus

  explicit BattleChrome(Ui& ui) : ui_(ui) {}
  Layout layout() const;

  // While a battle opens the landscape scrolls by, and the ground of each side slides in.
  static constexpr int SCROLL_LENGTH = 924;  // px that the landscape scrolls until it is in place
  struct Slide {
    float foeX = 0, playerX = 0;
    int remaining = 0;             // px that it still has to scroll
    int scrollX = 0, scrollY = 0;  // of everything, while an animation shakes it
  };
  void terrain(std::string_view key, const Slide& slide);
  void terrain(std::string_view key) { terrain(key, {}); }
  bool hasTerrain(std::string_view key) { return ui_.pictures.manifest("battle").get("terrain")[key].isText(); }
  void entry(const BattleStage::Entry& entry);  // the foreground that passes while a battle opens
  void panel(Panel panel);

  // `x` and `y`: the top left corner.
  void box(Box box, float x, float y);
  void hpBar(float x, float y, double hp, int maximum);  // with its label, 64 × 8
  void expBar(float x, float y, double ratio);           // 64 px
  static HpLevel hpLevel(double hp, int maximum);

  static float ballX(bool foe, int slot) { return (foe ? 30.f : 160.f) + 10 * float(slot); }  // slots from 0; its left edge
  void tray(bool foe, const BattleStage::PartyBar& tray);
  void ball(SmallBall ball, float x, float y) { ui_.pictures.draw("battle", "balls", x, y, int(ball)); }

  std::optional<uint16_t> paletteColor(std::string_view list,
                                       int place);  // a colour of one of the cartridge's text palettes; `place` from 0

 private:
  void fill(host::Color color, host::Rect place);
  Ui& ui_;
};

}  // namespace gen3
