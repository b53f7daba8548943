// `HudTiles`: the status boxes of generation 1: corners, underlines and marks from the edition's sheet, and the HP bar.
#pragma once

#include "render/font.hpp"

namespace render {

class HudTiles {
 public:
  HudTiles(Assets& assets, Font& font, core::Game& game);

  void load(const Table& dataset);          // after the mods
  void tile(int number, float x, float y);  // 0x6E the level mark, 0x73 … 0x78 the box's lines; in its own greys

  struct Bar {
    double hp = 0, maxHP = 0;
    std::optional<int> shownPx{};  // px of 48 that are filled while the bar moves; none: computed from the HP
    bool battleCap = false;        // the end that the player's own box has
    bool grayFill = false;         // a zone colours it later
    int length = 6;                // tiles between the label and the end
  };
  void drawHPBar(int tx, int ty, const Bar& bar);

 private:
  Assets& assets_;
  Font& font_;
  core::Game& game_;
  host::Graphics* const graphics_;
  std::string path_;
  int first_ = 0;
};

}  // namespace render
