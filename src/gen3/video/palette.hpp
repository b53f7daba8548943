// `Palette`: the handheld's palette memory: 16 rows of 16 colours for backgrounds, 16 for sprites, as loaded, as faded and as shown; and
// the fade that moves chosen rows towards one colour, a step in each update. Colours have 5 bits each of red (lowest), green and blue.
#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "base/function_ref.hpp"

namespace gen3 {

class Palette {
 public:
  static constexpr int SIZE = 512, OBJ_OFFSET = 256;                              // entries; the first of sprites
  static constexpr uint32_t ALL = 0xFFFFFFFF, BG = 0x0000FFFF, OBJ = 0xFFFF0000;  // masks: a bit for each row
  static constexpr int STATUS_DONE = 0, STATUS_ACTIVE = 1, STATUS_DELAY = 2;      // the results of an update
  static constexpr int STATUS_LOADING = 0xFF;                                     // it waits for `transfer`
  static constexpr uint16_t WHITE = 0x7FFF, BLACK = 0x0000, WHITEALPHA = 0xFFFF;

  using Colors = std::array<uint16_t, SIZE>;
  Colors unfaded{}, faded{}, pltt{};  // the last is what the picture shows
  uint32_t pending = 0;               // rows that changed since the last `transfer`

  struct FadeControl {
    uint32_t selected = 0;            // rows
    int delay = 0, delayCounter = 0;  // idle updates between steps
    int y = 0, targetY = 0;           // sixteenths of the way to `blendColor`
    uint16_t blendColor = 0;
    bool active = false, yDec = false;
    bool bufferTransferDisabled = false;  // `transfer` does nothing
    bool finishing = false;
    int finishingCounter = 0;
    int objToggle = 0;  // the next step is the sprites'
    int deltaY = 2;
    bool operator==(const FadeControl&) const = default;

    void begin(uint32_t rows, int delay, int startY, int targetY, uint16_t color);
    int step(FunctionRef<void(uint32_t rows, int coeff, uint16_t color)> blend);  // → the status of an update
  } fade;

  static constexpr uint16_t rgb(int r, int g, int b) { return uint16_t((r & 31) | (g & 31) << 5 | (b & 31) << 10); }

  void resetFadeControl() { fade = {}; }
  // `count` colours, by default all of them, into the entries from `offset` on; where `colors` ends, black follows.
  void load(std::span<const uint16_t> colors, int offset, int count = -1, int first = 0);
  void loadUnfaded(std::span<const uint16_t> colors, int offset, int count = -1, int first = 0);
  void fill(uint16_t value, int offset, int count);
  void copyUnfaded(int from, int to, int count);  // the ranges may overlap
  // Faded = unfaded moved `coeff` sixteenths towards a colour.
  void blend(int offset, int count, int coeff, uint16_t color);
  void blendMask(uint32_t mask, int coeff, uint16_t color);

  // A negative delay makes the steps larger instead. False while another fade runs.
  bool beginFade(uint32_t selected, int delay, int startY, int targetY, uint16_t color);
  int update();
  bool fadeActive() const { return fade.active; }
  void transfer();  // once a frame
  void clearHardware(int from = 0);
};

}  // namespace gen3
