// `PalFade`: the handheld's fade without its palette: how far each row of colours has gone towards which colour. Draw a row's layer with
// the row's `fx`.
#pragma once

#include "gen3/video/fx.hpp"
#include "gen3/video/palette.hpp"

namespace gen3 {

class PalFade {
 public:
  static constexpr uint32_t ALL = Palette::ALL, BG = Palette::BG, OBJ = Palette::OBJ;
  static constexpr uint16_t BLACK = Palette::BLACK, WHITE = Palette::WHITE;

  struct Slot {
    int y = 0;  // sixteenths
    uint16_t color = BLACK;
  };
  std::array<Slot, 32> slots{};

  void blend(uint32_t rows, int coefficient, uint16_t color);
  bool beginFade(uint32_t rows, int delay, int fromY, int toY, uint16_t color);  // false while another one runs
  void updateFade();                                                             // once a frame
  bool fadeActive() const { return control_.active; }
  void resetFade() { control_ = {}; }  // the colours reached so far stay
  FxParams fx(int slot) const;

 private:
  Palette::FadeControl control_;
};

}  // namespace gen3
