// `LeagueLighting`: the pulsing floor in the league's rooms: one palette of the tileset cycles through a list of colours.
#pragma once

#include <memory>

#include "base/table.hpp"

namespace gen3 {

class Field;

class LeagueLighting {
 public:
  explicit LeagueLighting(Field& field) : field_(field) {}
  ~LeagueLighting() { reset(); }

  bool start(std::string_view map);  // false: this cartridge has no such effect here
  void stop() { running_ = nullptr; }
  void reset();  // also restores the room's own colours

  enum class Phase { Run, Cancel, Held };
  struct Frame {
    int index;
    Phase phase;
  };
  std::optional<Frame> frame() const;  // none: no effect runs

 private:
  struct Effect {
    std::string map;
    Value set;
    int slot = 7, index = 0, timer = 0;
    Phase phase = Phase::Run;
    std::string pair;
    bool patched = false;
  };
  bool tick(Effect& effect);  // → the effect is over
  void apply(Effect& effect, int palette);
  void restoreColors(Effect& effect);
  bool flag(int id) const;

  Field& field_;
  Ref<Table> data_;
  std::shared_ptr<Effect> running_;
};

}  // namespace gen3
