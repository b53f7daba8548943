// `BattleView`: draws a battle, composed anew for each frame from the state of the rules and of `BattleFx`, which it never changes. Made
// only where there are graphics. The background is drawn in greys and coloured zone by zone; pictures and the sprites of animations bring
// their own colours.
#pragma once

#include "gen1/battle/battle_fx.hpp"
#include "gen1/battle/battle_pictures.hpp"
#include "render/pixel_canvas.hpp"
#include "render/renderer.hpp"

namespace gen1 {

struct BattleView {
  explicit BattleView(BattleState& battle);
  void draw();

  // --- shared by both layouts, in the classic screen's coordinates
  enum class Sides { Both, Player, Enemy };
  void drawPictures(Sides sides, float sx, float sy);  // one side alone is clipped by the caller
  void drawBallRow(Table& party, float x, float y, float step);
  bool showsEnemyBox() const;
  bool showsPlayerBox() const;
  void text(std::string_view words, float x, float y);  // black
  void drawMessage(float arrowX, float arrowY);
  void drawCommands(float left, float right, std::string_view context);  // the cursor stands 8 px to the left of both columns
  void drawSafariCommands(float right, std::string_view context);
  std::string moveName(const std::string& id) const;
  std::string ppText(const MoveSlot& move) const;
  std::string typeName(const MoveSlot& move) const;
  std::string hpText(const Gen1Battler& who) const;
  static int shownHP(const Gen1Battler& who);  // the whole number that the bar shows
  int introOffset() const;                     // px left of the intro's slide
  void drawModOverlay();                       // what mods draw on the finished picture

  BattleState& b;
  Ref<render::Theme> theme;
  render::Renderer& r;
  host::Graphics& g;

 private:
  using Palette = render::Palette;
  enum Slot { PLAYER_BAR, ENEMY_BAR, PLAYER_DEZ, ENEMY_DEZ };  // the four palettes of the screen
  enum Place { ENEMY, PLAYER, TRAINER, BACK, PLACES };         // of the pictures
  struct Zone;
  static const Zone ZONES[];

  void drawClassic();

  // battle_view_colors.cpp
  bool usesColorPipeline();  // false: no canvases or shaders here; everything is drawn straight onto the surface
  void resolvePalettes();    // for this frame
  std::optional<Palette> creaturePalette(std::string_view name) const;  // by species, or by the palette's own name
  Palette faded(const Palette& colors) const;  // as the current shade map shows them; greys where the frame is recoloured
  void setPictureColors(const std::optional<Palette>& colors, bool trueColor);  // sets the colours of what is drawn next
  Slot slotAt(int x, int y) const;
  SpriteColors spriteColors(const AnimSprite& sprite, int x, int y) const;
  const Ref<host::Canvas>& applyWavy(int phase);
  void drawZones(const Ref<host::Canvas>& greys, float sx, float sy);

  // battle_view_pictures.cpp
  const BattleArt& art(Place place, const std::string& path);
  void drawArt(const BattleArt& art, const host::Quad& part, float x, float y, double scale);
  void drawArt(const BattleArt& art, PicPlace at, double scale) {
    drawArt(art, {0, 0, float(art.width), float(art.height)}, at.x, at.y, scale);
  }
  void drawEnemySide(bool region, float sx, float sy);
  void drawPlayerSide(bool region, float sx, float sy);
  void drawBattler(const Gen1Battler& who, const BattleArt& art, PicPlace at, double scale, bool region, float shakeX, float shakeY);
  void drawWithEffect(const Gen1Battler& who, const BattleArt& art, PicPlace at, double scale, float slotX);
  void drawMinimizedBlob(const Gen1Battler& who, float dx, float dy);
  void drawSubstituteDoll(const Gen1Battler& who, float dx, float dy);

  // battle_view_text.cpp
  void drawBoxes();
  void drawStatus(const Gen1Battler& who, int column, float y, float levelX, std::string_view context);
  void drawTextArea();
  void drawMoves();
  void drawMimicMoves();

  std::array<BattleArt, PLACES> art_;
  std::array<Palette, 4> palettes_;
  std::optional<render::PixelCanvas> greys_, waves_;  // made with the first classic frame
  bool baking_ = false;                               // the pictures are drawn into the grey background, so that waves bend them, too
};

// A creature's new stats after it gained a level.
struct StatBox : core::ScreenState {
  StatBox(Game& game, Ref<Stats> stats, std::function<void()> onDone = {}, bool keepOpen = false);
  void update(double) override;
  void draw() override;

 private:
  Game& game_;
  Ref<render::Theme> theme_;
  Ref<Stats> stats_;
  std::function<void()> onDone_;
  bool keepOpen_;
};

}  // namespace gen1
