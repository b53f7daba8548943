// `Fade`: the whole picture goes black or white, or comes back. It stays as it ended until the next one, or `clear`.
#pragma once

#include <functional>

#include "gen3/video/pal_fade.hpp"

namespace gen3 {

class Fade {
 public:
  enum Mode { FROM_BLACK, TO_BLACK, FROM_WHITE, TO_WHITE };

  bool begin(Mode mode, int speed = 1, std::function<void()> done = {});  // larger is slower; false while another one runs
  void tick();                                                            // once a logic step
  void clear();                                                           // uncovers the picture, without calling `done`

  bool isActive() const { return rows_.fadeActive(); }
  host::Color cover() const;  // over everything, by its alpha

  bool lockInput = false;  // the field ignores the player's buttons until the fade is over
  std::function<void()> doneCb;

 private:
  PalFade rows_;
};

}  // namespace gen3
