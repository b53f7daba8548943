// `LeagueLighting`: the floor of a league's room pulses: one of its palettes goes round in a circle.
#pragma once

#include <memory>

#include "base/table.hpp"

namespace gen3 {

class Field;

class LeagueLighting {
 public:
  explicit LeagueLighting(Field& field) : field_(field) {}
  ~LeagueLighting() { reset(); }

  bool start(std::string_view map);  // false: this cartridge's rooms keep still
  void stop() { running_ = nullptr; }
  void reset();  // and the room has its own colours again

  enum class Phase { Run, Cancel, Held };
  struct Frame {
    int index;
    Phase phase;
  };
  std::optional<Frame> frame() const;  // none: nothing pulses

 private:
  struct Effect {
    std::string map;
    Value set;
    int slot = 7, index = 0, timer = 0;
    Phase phase = Phase::Run;
    std::string pair;
    bool patched = false;
  };
  bool tick(Effect& effect);  // → it has ended
  void apply(Effect& effect, int palette);
  void putBack(Effect& effect);
  bool flag(int id) const;

  Field& field_;
  Ref<Table> data_;
  std::shared_ptr<Effect> running_;
};

}  // namespace gen3
