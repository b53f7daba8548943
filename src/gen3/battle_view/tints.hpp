// `AnimTints`: what an animation does to colours. There is a row for each battler, background and tag, like the rows of the handheld's
// palette memory, and the painter shows `faded`.
#pragma once

#include <map>

#include "gen3/battle_view/anim_records.hpp"
#include "gen3/video/palette.hpp"

namespace gen3 {

class AnimTints {
 public:
  static constexpr int BACKDROP = 0, BATTLERS = 16, TAGS = 20;  // first rows: the battle's background; battlers by position; tinted tags
  static constexpr uint32_t bit(int row) { return 1u << row; }
  static constexpr uint32_t EVERYBODY = 15u << BATTLERS;

  std::array<PalAffine, 32> unfaded{}, faded{};
  int rowOf(const AnimTag* tag);  // to tint it; when there are too many, they share the last row
  const PalAffine& shown(const AnimTag* tag) const;

  void blend(uint32_t rows, int sixteenths, uint16_t color);  // always from `unfaded`
  void invert(uint32_t rows);
  void restore(uint32_t rows) {
    each(rows, [&](size_t i) { faded[i] = unfaded[i]; });
  }
  void keep(uint32_t rows) {
    each(rows, [&](size_t i) { unfaded[i] = faded[i]; });
  }

  void forget(uint32_t rows) {  // whatever was done to them
    each(rows, [&](size_t i) { unfaded[i] = faded[i] = {}; });
    gray &= ~rows;
  }

  uint32_t gray = 0;              // rows that are shown in grey
  std::map<int, PalAffine> kept;  // by number, for scripts that come back to them

  // One at a time: false, and nothing changed, while another runs.
  bool beginFade(uint32_t rows, int delay, int from, int to, uint16_t color);
  bool isFading() const { return fade_.active || veilFade_.active; }

  // White or black over the whole field. It changes by a sixteenth at a time, and replaces any fade that runs.
  struct Veil {
    enum Color : uint8_t { None, White, Black } color = None;
    int level = 0;
  } veil;
  struct VeilFade {
    int delay = 0, to = 0;
    bool lifts = false;  // it is removed in the end
    bool active = false;
    int idle = 0;
  };
  void beginVeil(const Veil& from, const VeilFade& fade);
  void step();

 private:
  template <class F>
  static void each(uint32_t rows, F&& row) {
    for (size_t i = 0; i < 32; ++i)
      if (rows >> i & 1) row(i);
  }
  void stepVeil();
  Palette::FadeControl fade_;
  VeilFade veilFade_;
  std::array<const AnimTag*, 32 - TAGS> tags_{};
};

}  // namespace gen3
